/*
 * Converts a pasted slip line or an invoice XML into a partial set of form fields plus a note
 * telling the person what was read. Both paths call their reader, turn a failure into an error
 * note with no fields, and move the accrual date out of a closed month when needed. Values that
 * could not be read are left out of the result instead of being sent as empty, so merging it over
 * the form does not erase what was typed.
 */
import { competenciaFechada, diaEmMesAberto } from '@/data/calendario/competenciaFechada'
import type { Dia } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import type { LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { soDigitos } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { limparDocumento } from '@/data/texto/documento'
import type { Fornecedor } from '../../fornecedores/tipos'
import { lerLinhaDigitavel } from './lerLinhaDigitavel'
import { lerXmlDaNota } from './lerXmlDaNota'

type Campos = Partial<LancamentoDaDespesa>

export interface Preenchimento {
  campos: Campos
  nota: { tom: 'ok' | 'erro'; texto: string } | null
}

/**
 * Below this many digits the person may still be typing, so there is neither a field nor an error.
 * From here on the reader runs and reports a wrong length itself.
 */
const DIGITOS_PARA_LER = 44

const naoLeu = (motivo: string): Preenchimento => ({ campos: {}, nota: { tom: 'erro', texto: motivo } })

type FechadoAte = string | null | undefined

/** O mês que já fechou não recebe a conta: ela é do primeiro aberto, e diz-se por quê. */
function competenciaDoPapel(papel: string, dia: Dia | null, fechadoAte: FechadoAte) {
  // With no date, the accrual field is undefined and callers omit it. The explanation stays empty
  // unless the date had to move.
  if (!dia || !competenciaFechada(dia, fechadoAte)) return { dataCompetencia: dia ?? undefined, porque: '' }
  const dataCompetencia = diaEmMesAberto(dia, fechadoAte)
  const [era, conta] = [dia, dataCompetencia].map(um => mesBr(um.slice(0, 7)))
  return { dataCompetencia, porque: ` ${papel} é de ${era}, que já fechou: conta em ${conta}.` }
}

export function preencherPeloBoleto(digitado: string, form: Campos, hoje: Dia, fechadoAte?: FechadoAte): Preenchimento {
  const linhaDigitavel = soDigitos(digitado)
  if (linhaDigitavel.length < DIGITOS_PARA_LER) return { campos: {}, nota: null }
  const boleto = lerLinhaDigitavel(linhaDigitavel, hoje)
  if (!boleto.ok) return naoLeu(boleto.motivo)
  const { valorCentavos, vencimentoISO: vence, bancoNome } = boleto
  // An accrual date already in the form wins: passing null here leaves it untouched and suppresses
  // the closed-month explanation.
  const { dataCompetencia, porque } = competenciaDoPapel(
    'O vencimento',
    form.dataCompetencia ? null : vence,
    fechadoAte,
  )
  // Spreading null or undefined adds nothing, so a slip without amount or due date leaves those
  // keys absent. A payment method already chosen is kept.
  const campos = {
    linhaDigitavel,
    formaPagamento: form.formaPagamento || 'Boleto',
    ...(valorCentavos && { valorCentavos }),
    ...(vence && { dataVencimento: vence, previstoPara: vence }),
    ...(dataCompetencia && { dataCompetencia }),
  }
  const valor = valorCentavos ? formatarCentavos(valorCentavos) : 'sem valor gravado'
  const texto = `Boleto lido${bancoNome ? ` — ${bancoNome}` : ''}: ${valor}${vence ? `, vence ${diaBr(vence)}` : ''}. Confira e complete o resto.${porque}`
  return { campos, nota: { tom: 'ok', texto } }
}

/** O Pix sai pelo valor que se lança: quem o lança tem de saber o que fica retido. */
const oQueFicaRetido = (valor: number, liquido: number | null): string =>
  liquido && liquido < valor
    ? ` O valor líquido da nota é ${formatarCentavos(liquido)}: os outros ${formatarCentavos(valor - liquido)} são impostos retidos ou descontos, e não vão para o fornecedor.`
    : ''

export function preencherPelaNota(
  xml: string,
  fornecedores: readonly Fornecedor[],
  fechadoAte?: FechadoAte,
): Preenchimento {
  const lida = lerXmlDaNota(xml)
  if (!lida.ok) return naoLeu(lida.motivo)
  const { valorCentavos, fornecedorCnpj, numero, dataEmissaoISO } = lida
  const { dataCompetencia, porque } = competenciaDoPapel('A nota', dataEmissaoISO, fechadoAte)
  // Both documents are compared in cleaned form, so punctuation does not matter. A note without a
  // document matches no supplier, even one registered without a CNPJ.
  const cadastrado = fornecedores.find(({ cnpj }) => fornecedorCnpj && limparDocumento(cnpj) === fornecedorCnpj)
  const fornecedorNome = cadastrado?.nome ?? lida.fornecedorNome
  // The amount entered is the gross one. With 100000 gross and 95000 net, the note text warns that
  // 5000 does not go to the supplier. An unregistered supplier gets an empty id, which clears the
  // previous selection.
  const campos = {
    valorCentavos,
    // O fornecedor que estava escolhido sai: ficaria o nome de um com a chave Pix de outro.
    ...(fornecedorNome && {
      fornecedorNome,
      fornecedorId: cadastrado?.id ?? '',
      fornecedorDocumento: cadastrado?.cnpj ?? fornecedorCnpj ?? '',
    }),
    ...(numero && { referencia: numero }),
    ...(dataCompetencia && { dataCompetencia }),
  }
  const texto = `Nota lida: ${lida.fornecedorNome ?? 'fornecedor não identificado'} — ${formatarCentavos(valorCentavos)}${numero ? `, nº ${numero}` : ''}. Falta o vencimento — e anexar o PDF (DANFE) ou a foto da nota abaixo: o XML só preenche os campos.${oQueFicaRetido(valorCentavos, lida.liquidoCentavos)}${porque}`
  return { campos, nota: { tom: 'ok', texto } }
}
