import { ehDiaIso } from '@/data/calendario/dias'
import { repartirProporcional } from '@/data/texto/numeros'
import type { Despesa, EscritaDeDespesa, LancamentoDaDespesa, ParteDoRateio } from '../../despesa'
import { validarRateio } from '../../rateio'
import { idDaContaFixaNoMes } from '../../recorrentes/mesesDaContaFixa'
import { type TipoDoValor, validarContaFixa } from '../../recorrentes/modelo'
import type { ContaFixa } from '../../recorrentes/tipos'
import { camposAlterados } from '../camposAGravar'
import { parcelarDespesa } from './parcelarDespesa'

const EM_BRANCO = {
  descricao: '',
  fornecedorId: '',
  fornecedorNome: '',
  fornecedorDocumento: '',
  referencia: '',
  categoriaId: '',
  postoId: '',
  centroCustoId: '',
  empresaId: '',
  rateio: [] as ParteDoRateio[],
  valorCentavos: 0,
  dataCompetencia: '',
  dataVencimento: '',
  formaPagamento: '',
  linhaDigitavel: '',
  observacao: '',
}

export type RascunhoDaDespesa = typeof EM_BRANCO

export const rascunhoDe = (conta: Partial<LancamentoDaDespesa>): RascunhoDaDespesa =>
  Object.fromEntries(
    Object.entries(EM_BRANCO).map(([campo, vazio]) => [campo, conta[campo as keyof RascunhoDaDespesa] ?? vazio]),
  ) as RascunhoDaDespesa

/** Parcelar e repetir se excluem: ou é uma dívida em pedaços, ou uma conta nova a cada mês. */
export const SEM_REPETICAO = {
  modo: 'unica' as 'unica' | 'parcelada' | TipoDoValor,
  parcelas: 2,
  competenciaAcompanha: false,
  periodicidadeMeses: 1,
  ate: '',
}

export type Repeticao = typeof SEM_REPETICAO

export const MAXIMO_DE_PARCELAS = 120

export const parcelasDe = (form: RascunhoDaDespesa, { parcelas, competenciaAcompanha }: Repeticao) =>
  parcelarDespesa({
    valorCentavos: form.valorCentavos,
    parcelas: Math.min(parcelas, MAXIMO_DE_PARCELAS),
    competenciaAcompanha,
    primeiroVencimento: form.dataVencimento,
    dataCompetencia: form.dataCompetencia || form.dataVencimento,
  })

/** Pronto para gravar, ou lança o que falta. Numa conta dividida, a classificação principal é a da primeira parte. */
function conferido(form: RascunhoDaDespesa): RascunhoDaDespesa {
  const [primeira] = form.rateio
  if (!form.descricao.trim()) throw new Error('Descreva a despesa.')
  if (form.valorCentavos <= 0) throw new Error('Informe o valor.')
  if (!ehDiaIso(form.dataVencimento)) throw new Error('Informe o vencimento.')
  const erro = primeira && validarRateio(form.rateio, form.valorCentavos)
  if (erro) throw new Error(erro)
  return {
    ...form,
    descricao: form.descricao.trim(),
    referencia: form.referencia.trim(),
    dataCompetencia: form.dataCompetencia || form.dataVencimento,
    ...(primeira && {
      categoriaId: primeira.categoriaId ?? '',
      postoId: primeira.postoId ?? '',
      centroCustoId: primeira.centroCustoId ?? '',
    }),
  }
}

const semOsVazios = (campos: EscritaDeDespesa['campos']): EscritaDeDespesa['campos'] =>
  Object.fromEntries(Object.entries(campos).filter(([, valor]) => (Array.isArray(valor) ? valor.length : valor)))

function rateioDaParcela(rateio: readonly ParteDoRateio[], valorCentavos: number): ParteDoRateio[] {
  const quinhoes = repartirProporcional(
    valorCentavos,
    Object.fromEntries(rateio.map(({ centavos }, i) => [i, centavos])),
  )
  return rateio.map((parte, i) => ({ ...parte, centavos: quinhoes?.[i] ?? 0 }))
}

function emParcelas(id: string, conta: RascunhoDaDespesa, repeticao: Repeticao): EscritaDeDespesa[] {
  const { parcelas } = repeticao
  if (!(parcelas >= 2 && parcelas <= MAXIMO_DE_PARCELAS)) throw new Error(`São de 2 a ${MAXIMO_DE_PARCELAS} parcelas.`)
  return parcelasDe(conta, repeticao).map(({ parcela, totalParcelas, ...daParcela }) => {
    const rateio = rateioDaParcela(conta.rateio, daParcela.valorCentavos)
    if (!daParcela.valorCentavos || rateio.some(({ centavos }) => !centavos))
      throw new Error('O valor é pequeno demais para tantas parcelas.')
    const campos = {
      ...conta,
      ...daParcela,
      rateio,
      descricao: `${conta.descricao} (${parcela}/${totalParcelas})`,
      // Um boleto paga uma parcela só.
      linhaDigitavel: parcela === 1 ? conta.linhaDigitavel : '',
    }
    return { op: 'criar', id: `${id}-${parcela}`, campos: semOsVazios(campos) }
  })
}

export interface Lancamento {
  operacoes: EscritaDeDespesa[]
  /** O que passa a se repetir, guardado sob o id do lançamento. */
  modelo?: Omit<ContaFixa, 'id'>
}

export function lancamentoNovo(id: string, form: RascunhoDaDespesa, repeticao: Repeticao): Lancamento {
  const { modo } = repeticao
  if (modo === 'unica') return { operacoes: [{ op: 'criar', id, campos: semOsVazios(conferido(form)) }] }
  if (modo === 'parcelada') return { operacoes: emParcelas(id, conferido(form), repeticao) }
  const fixa = validarContaFixa(form, modo, repeticao)
  if (fixa.erro !== undefined) throw new Error(fixa.erro)
  if (form.rateio.length)
    throw new Error('Uma conta que se repete tem uma categoria e um centro de custo só: desfaça a divisão.')
  const campos = { ...semOsVazios(conferido(form)), contaFixaId: id, competenciaFixa: fixa.competencia }
  return { operacoes: [{ op: 'criar', id: idDaContaFixaNoMes(id, fixa.competencia), campos }], modelo: fixa.modelo }
}

/** Só o que a pessoa mudou desde que abriu: o que outra mudou nesse meio tempo fica. */
export function lancamentoEditado(aoAbrir: Despesa, form: RascunhoDaDespesa): Lancamento {
  const conta = conferido(form)
  const campos = Object.fromEntries(
    camposAlterados(aoAbrir, conta).map(campo => [campo, conta[campo as keyof RascunhoDaDespesa]]),
  )
  const { id, rateio: rateioAoAbrir = [] } = aoAbrir
  return { operacoes: [{ op: 'mudar', id, campos, ...(campos.rateio && { rateioAoAbrir }) }] }
}
