/*
 * Holds the draft behind the expense form and turns it into write operations. A draft starts from
 * an existing or partial expense, is checked field by field, and is then trimmed and converted. A
 * new entry becomes one expense, a series of instalments, or the first month of a recurring bill
 * together with its model; an edit becomes a single change with the altered fields. The error
 * functions return messages for the form, while the conversion throws on what it cannot write, so
 * validation should run first.
 */
import { ehDiaIso } from '@/data/calendario/dias'
import type { Despesa, EscritaDeDespesa, LancamentoDaDespesa, ParteDoRateio } from '@/data/lancamentos/despesa'
import { repartirProporcional } from '@/data/texto/numeros'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { validarRateio } from '../../rateio'
import { idDaContaFixaNoMes } from '../../recorrentes/mesesDaContaFixa'
import { errosDaRepeticao, type TipoDoValor, validarContaFixa } from '../../recorrentes/modelo'
import type { ContaFixa } from '../../recorrentes/tipos'
import { camposAlterados } from '../camposAGravar'
import { parcelarDespesa } from './parcelarDespesa'

/**
 * These keys are also the list of fields a draft has: adding one here makes it part of the draft
 * type and of what gets copied from an expense.
 */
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

/**
 * Fields outside the blank draft are dropped, and null or undefined becomes the blank value. The
 * empty rateio array is the same object in every such draft, so replace it instead of changing it
 * in place.
 */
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

/**
 * The cap keeps an oversized number in the field from building a huge list before validation
 * reports it. A blank accrual date falls back to the due date.
 */
export const parcelasDe = (form: RascunhoDaDespesa, { parcelas, competenciaAcompanha }: Repeticao) =>
  parcelarDespesa({
    valorCentavos: form.valorCentavos,
    parcelas: Math.min(parcelas, MAXIMO_DE_PARCELAS),
    competenciaAcompanha,
    primeiroVencimento: form.dataVencimento,
    dataCompetencia: form.dataCompetencia || form.dataVencimento,
  })

/**
 * The remaining instalment keys have the same names as the draft's and overwrite amount, due date
 * and accrual date. Renaming one in Parcela would silently leave the full amount or the original
 * date in each expense.
 */
const contasDasParcelas = (form: RascunhoDaDespesa, repeticao: Repeticao): RascunhoDaDespesa[] =>
  parcelasDe(form, repeticao).map(({ parcela, totalParcelas, ...daParcela }) => ({
    ...form,
    ...daParcela,
    descricao: `${form.descricao} (${parcela}/${totalParcelas})`,
  }))

/** O que se procura entre as que já existem: a conta inteira, como a lança a entrega de um pedido, e cada parcela dela. */
export const contasAProcurar = (
  form: RascunhoDaDespesa,
  repeticao: Repeticao,
): [RascunhoDaDespesa, ...RascunhoDaDespesa[]] => [
  form,
  ...(repeticao.modo === 'parcelada' && ehDiaIso(form.dataVencimento) ? contasDasParcelas(form, repeticao) : []),
]

type CampoDaDespesa = 'descricao' | 'valorCentavos' | 'dataVencimento' | 'rateio'
type CampoDoLancamento = CampoDaDespesa | 'parcelas' | 'periodicidadeMeses' | 'ate'

/**
 * A field without a problem holds a falsy value. The negated comparison on the amount also catches
 * NaN, which a test for zero or less would let through.
 */
const errosDaDespesa = (form: RascunhoDaDespesa): ErrosPorCampo<CampoDaDespesa> => ({
  descricao: !form.descricao.trim() && 'Descreva a despesa.',
  valorCentavos: !(form.valorCentavos > 0) && 'Informe o valor.',
  dataVencimento: !ehDiaIso(form.dataVencimento) && 'Informe o vencimento.',
  rateio: form.rateio.length > 0 && validarRateio(form.rateio, form.valorCentavos),
})

/** Sem `repeticao`, os de uma conta que já existe. */
export function errosDoLancamento(
  form: RascunhoDaDespesa,
  repeticao: Repeticao = SEM_REPETICAO,
): ErrosPorCampo<CampoDoLancamento> {
  const { modo, parcelas } = repeticao
  if (modo === 'unica') return errosDaDespesa(form)
  if (modo === 'parcelada')
    return {
      ...errosDaDespesa(form),
      parcelas: !(parcelas >= 2 && parcelas <= MAXIMO_DE_PARCELAS) && `São de 2 a ${MAXIMO_DE_PARCELAS} parcelas.`,
    }
  // A recurring bill has its own checks, and its split must be undone first, since the model takes
  // a single category and cost centre.
  return {
    ...errosDaRepeticao(form, repeticao),
    rateio:
      form.rateio.length > 0 && 'Uma conta que se repete tem uma categoria e um centro de custo só: desfaça a divisão.',
  }
}

/** Pronto para gravar. Numa conta dividida, a classificação principal é a da primeira parte. */
function aparada(form: RascunhoDaDespesa): RascunhoDaDespesa {
  const [primeira] = form.rateio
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

/**
 * Meant for creation, where a missing field and an empty one say the same. Edits skip it, because
 * there an emptied field is a change that must be written.
 */
const semOsVazios = (campos: EscritaDeDespesa['campos']): EscritaDeDespesa['campos'] =>
  Object.fromEntries(Object.entries(campos).filter(([, valor]) => (Array.isArray(valor) ? valor.length : valor)))

/**
 * Divides one instalment among the parts in proportion to their cents in the whole expense, using
 * each part's index as key. A share that cannot be computed counts as zero, which the caller
 * refuses.
 */
function rateioDaParcela(rateio: readonly ParteDoRateio[], valorCentavos: number): ParteDoRateio[] {
  const quinhoes = repartirProporcional(
    valorCentavos,
    Object.fromEntries(rateio.map(({ centavos }, i) => [i, centavos])),
  )
  return rateio.map((parte, i) => ({ ...parte, centavos: quinhoes?.[i] ?? 0 }))
}

function emParcelas(id: string, conta: RascunhoDaDespesa, repeticao: Repeticao): EscritaDeDespesa[] {
  return contasDasParcelas(conta, repeticao).map((daParcela, i) => {
    const rateio = rateioDaParcela(conta.rateio, daParcela.valorCentavos)
    // 100 cents in 120 instalments gives 0 for all but the first. Such a zero would be dropped as
    // an empty field on writing, so the whole entry is refused before any operation is returned.
    if (!daParcela.valorCentavos || rateio.some(({ centavos }) => !centavos))
      throw new Error('O valor é pequeno demais para tantas parcelas.')
    // Um boleto paga uma parcela só.
    const campos = { ...daParcela, rateio, linhaDigitavel: i ? '' : conta.linhaDigitavel }
    // Ids derive from the entry's id and the instalment number, so converting the same entry again
    // yields the same ids.
    return { op: 'criar', id: `${id}-${i + 1}`, campos: semOsVazios(campos) }
  })
}

export interface Lancamento {
  operacoes: EscritaDeDespesa[]
  /** O que passa a se repetir, guardado sob o id do lançamento. */
  modelo?: Omit<ContaFixa, 'id'>
}

export function lancamentoNovo(id: string, form: RascunhoDaDespesa, repeticao: Repeticao): Lancamento {
  const { modo } = repeticao
  const conta = aparada(form)
  if (modo === 'unica') return { operacoes: [{ op: 'criar', id, campos: semOsVazios(conta) }] }
  if (modo === 'parcelada') return { operacoes: emParcelas(id, conta, repeticao) }
  // The modes left here are the recurring ones. The model is stored under the entry's id, which is
  // why contaFixaId takes that id, while the expense itself gets an id tied to its month.
  const fixa = validarContaFixa(form, modo, repeticao)
  if (fixa.erro !== undefined) throw new Error(fixa.erro)
  const campos = { ...semOsVazios(conta), contaFixaId: id, competenciaFixa: fixa.competencia }
  return { operacoes: [{ op: 'criar', id: idDaContaFixaNoMes(id, fixa.competencia), campos }], modelo: fixa.modelo }
}

/** Só o que a pessoa mudou desde que abriu: o que outra mudou nesse meio tempo fica. */
export function lancamentoEditado(aoAbrir: Despesa, form: RascunhoDaDespesa): Lancamento {
  const conta = aparada(form)
  // The comparison uses the trimmed draft, so extra spaces around the description or reference are
  // not written.
  const campos = Object.fromEntries(
    camposAlterados(aoAbrir, conta).map(campo => [campo, conta[campo as keyof RascunhoDaDespesa]]),
  )
  const { id, rateio: rateioAoAbrir = [] } = aoAbrir
  // The split as it was on opening goes along only when the split changed. An emptied split still
  // counts, because an empty array is truthy.
  return { operacoes: [{ op: 'mudar', id, campos, ...(campos.rateio && { rateioAoAbrir }) }] }
}
