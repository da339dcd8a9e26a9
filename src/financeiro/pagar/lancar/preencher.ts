import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import type { LancamentoDaDespesa } from '../../despesa'
import type { Fornecedor } from '../../fornecedores/tipos'
import { lerLinhaDigitavel } from './lerLinhaDigitavel'
import { lerXmlDaNota } from './lerXmlDaNota'

type Campos = Partial<LancamentoDaDespesa>

export interface Preenchimento {
  campos: Campos
  nota: { tom: 'ok' | 'erro'; texto: string } | null
}

const DIGITOS_PARA_LER = 44

const naoLeu = (motivo: string): Preenchimento => ({ campos: {}, nota: { tom: 'erro', texto: motivo } })

export function preencherPeloBoleto(digitado: string, form: Campos, hoje: Dia): Preenchimento {
  const linhaDigitavel = soDigitos(digitado)
  if (linhaDigitavel.length < DIGITOS_PARA_LER) return { campos: {}, nota: null }
  const boleto = lerLinhaDigitavel(linhaDigitavel, hoje)
  if (!boleto.ok) return naoLeu(boleto.motivo)
  const { valorCentavos, vencimentoISO: vence, bancoNome } = boleto
  const campos = {
    linhaDigitavel,
    formaPagamento: form.formaPagamento || 'Boleto',
    ...(valorCentavos && { valorCentavos }),
    ...(vence && { dataVencimento: vence, previstoPara: vence, dataCompetencia: form.dataCompetencia || vence }),
  }
  const valor = valorCentavos ? formatarCentavos(valorCentavos) : 'sem valor gravado'
  const texto = `Boleto lido${bancoNome ? ` — ${bancoNome}` : ''}: ${valor}${vence ? `, vence ${diaBr(vence)}` : ''}. Confira e complete o resto.`
  return { campos, nota: { tom: 'ok', texto } }
}

export function preencherPelaNota(xml: string, fornecedores: readonly Fornecedor[]): Preenchimento {
  const lida = lerXmlDaNota(xml)
  if (!lida.ok) return naoLeu(lida.motivo)
  const { valorCentavos, fornecedorCnpj, numero, dataEmissaoISO } = lida
  const cadastrado = fornecedores.find(({ cnpj }) => fornecedorCnpj && limparDocumento(cnpj) === fornecedorCnpj)
  const fornecedorNome = cadastrado?.nome ?? lida.fornecedorNome
  const campos = {
    valorCentavos,
    // O fornecedor que estava escolhido sai: ficaria o nome de um com a chave Pix de outro.
    ...(fornecedorNome && {
      fornecedorNome,
      fornecedorId: cadastrado?.id ?? '',
      fornecedorDocumento: cadastrado?.cnpj ?? fornecedorCnpj ?? '',
    }),
    ...(numero && { referencia: numero }),
    ...(dataEmissaoISO && { dataCompetencia: dataEmissaoISO }),
  }
  const texto = `Nota lida: ${lida.fornecedorNome ?? 'fornecedor não identificado'} — ${formatarCentavos(valorCentavos)}${numero ? `, nº ${numero}` : ''}. Falta o vencimento — e anexar o PDF (DANFE) ou a foto da nota abaixo: o XML só preenche os campos.`
  return { campos, nota: { tom: 'ok', texto } }
}
