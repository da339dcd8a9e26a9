/*
 * Works out in which months a conta fixa falls due and what each month's bill looks like.
 * mesesDaContaFixa is the base: launching, the forecast and the cash outflow all take their months
 * from it, then drop those already launched. A despesa is tied to its modelo by contaFixaId and
 * competenciaFixa, and these two fields decide what counts as launched. Months are "YYYY-MM" and
 * days "YYYY-MM-DD", so plain text comparison follows the calendar. Nothing here reads or writes
 * data: the lists and today's date come in as arguments.
 */
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { type Dia, ehMes, type Mes, mesesEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { type CalendarioDeDiasUteis, diaNoMes } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import type { Despesa, EscritaDeDespesa } from '@/data/lancamentos/despesa'
import { compararTexto } from '@/data/texto/basico'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { EmpresaQueDeve } from './empresaQueDeve'
import type { ContaFixa } from './tipos'

type Feriados = Pick<CalendarioDeDiasUteis, 'feriadosExtras'>
type Lancada = Pick<Despesa, 'contaFixaId' | 'competenciaFixa'>

/**
 * Upper bound on the loop in mesesDaContaFixa, counted from vigenciaInicio: for a monthly conta,
 * 400 months, a little over 33 years.
 */
const MAXIMO_DE_PASSOS = 400
const MESES_PREVISTOS = 12
const HORIZONTE_EM_MESES = 60

/**
 * Adds from the first day of the month, which exists in all of them, so no day has to be adjusted;
 * a negative n goes back.
 */
const mesMais = (mes: Mes, n: number): Mes => somarMeses(`${mes}-01`, n).slice(0, 7)

export const chaveDaContaFixa = (contaFixaId: string, mes: Mes): string => `${contaFixaId}::${mes}`

/** Só depende do modelo e do mês: é o que impede o botão e a rotina de lançarem duas vezes. */
export const idDaContaFixaNoMes = (contaFixaId: string, mes: Mes): string => `fixa_${contaFixaId}_${mes}`

/**
 * A despesa lacking either field was not launched by a modelo, or cannot be placed in a month, and
 * is left out.
 */
export const chavesLancadas = (despesas: readonly Lancada[]) =>
  new Set(
    despesas.flatMap(({ contaFixaId, competenciaFixa }) =>
      contaFixaId && competenciaFixa ? chaveDaContaFixa(contaFixaId, competenciaFixa) : [],
    ),
  )

/**
 * Months of the conta between de and ate, both included. The count starts at vigenciaInicio and
 * not at de, to keep the rhythm of the cycle: from 2024-01 every 3 months, asking for 2024-05 to
 * 2024-12 gives 2024-07 and 2024-10. A conta switched off or without a valid start has no months.
 */
export function mesesDaContaFixa(conta: Omit<ContaFixa, 'id'>, de: Mes, ate: Mes): Mes[] {
  if (conta.ativo === false || !ehMes(conta.vigenciaInicio)) return []
  // Missing, zero or non-numeric cycles become 1 and negatives are raised to 1; a step of 0 would
  // repeat the first month until the limit.
  const passo = Math.max(1, Math.round(Number(conta.periodicidadeMeses)) || 1)
  // A blank vigenciaFim means no end, so ate alone closes the range.
  const ultimo = conta.vigenciaFim && conta.vigenciaFim < ate ? conta.vigenciaFim : ate
  const meses: Mes[] = []
  for (let i = 0; i < MAXIMO_DE_PASSOS; i++) {
    const mes = mesMais(conta.vigenciaInicio, i * passo)
    if (mes > ultimo) break
    if (mes >= de) meses.push(mes)
  }
  return meses
}

/** Os modelos que ainda vão lançar a conta daquele mês. */
export function contasPorLancarNoMes(
  contas: readonly ContaFixa[],
  despesas: readonly Lancada[],
  mes: Mes,
): ContaFixa[] {
  const lancadas = new Set(despesas.flatMap(conta => (conta.competenciaFixa === mes ? conta.contaFixaId : [])))
  // With the same month at both ends, the list has one entry if the conta falls in that month and
  // none otherwise; the length serves as a yes or no.
  return contas.filter(conta => !lancadas.has(conta.id) && mesesDaContaFixa(conta, mes, mes).length)
}

export const valorDoMes = ({ valorCentavos }: Pick<ContaFixa, 'valorCentavos'>) => inteiroPositivo(valorCentavos)

/**
 * Keeps the day between 1 and 31: 45 becomes 31, while a missing day or 0 becomes 10.
 */
export const vencimentoDoMes = ({ diaVencimento }: ContaFixa, mes: Mes, { feriadosExtras }: Feriados) =>
  diaNoMes(mes, Math.min(31, Math.max(1, Math.round(Number(diaVencimento)) || 10)), { feriadosExtras })

/**
 * This text inside observacao is what marks a launched despesa as estimated. ehValorEstimado
 * searches for it and semAEstimativa removes it, so new wording would stop matching the despesas
 * already saved.
 */
const ESTIMADO = 'VALOR ESTIMADO'
const CONFIRA = ` ${ESTIMADO} — confira o boleto.`

/** A conta lançada por um valor que só o boleto vai dizer. */
export const ehValorEstimado = ({ contaFixaId, observacao }: Pick<Despesa, 'contaFixaId' | 'observacao'>): boolean =>
  !!contaFixaId && !!observacao?.includes(ESTIMADO)

/** Quem corrige o valor já viu o boleto. */
export const semAEstimativa = (observacao = ''): string => observacao.replace(CONFIRA, '').replace(ESTIMADO, '').trim()

const QUEM_LANCOU = { tela: 'a pedido, pela tela', rotina: 'sozinha, na chegada do mês' }

/**
 * Builds the fields of the month's despesa. Blank optional fields are left out instead of written
 * empty, and a postoId takes the place of the centroCustoId, so the two never go together. For
 * 2024-03, dataCompetencia is 2024-03-01 whatever the due day.
 */
export function despesaDaContaFixa(conta: ContaFixa, mes: Mes, feriados: Feriados, por: keyof typeof QUEM_LANCOU) {
  const { descricao, fornecedorId, fornecedorNome, fornecedorDocumento } = conta
  const { categoriaId, postoId, centroCustoId, empresaId } = conta
  const vencimento = vencimentoDoMes(conta, mes, feriados)
  const estimado = conta.valorEstimado ? CONFIRA : ''
  return {
    descricao,
    ...(fornecedorId && { fornecedorId }),
    ...(fornecedorNome && { fornecedorNome }),
    ...(fornecedorDocumento && { fornecedorDocumento }),
    ...(categoriaId && { categoriaId }),
    ...(postoId ? { postoId } : centroCustoId && { centroCustoId }),
    ...(empresaId && { empresaId }),
    valorCentavos: valorDoMes(conta),
    dataCompetencia: `${mes}-01`,
    dataVencimento: vencimento,
    previstoPara: vencimento,
    status: 'Pendente',
    contaFixaId: conta.id,
    competenciaFixa: mes,
    observacao: `Lançada pela conta fixa (${QUEM_LANCOU[por]}).${estimado}`,
  } satisfies EscritaDeDespesa['campos']
}

/** Quanto antes de vencer se paga uma conta: o boleto chega antes do mês dele. */
export const DIAS_ANTES_DE_VENCER = 31

/** As contas que os modelos ainda vão lançar, e uma saída até esse dia já pode pagar. */
export function contasQueAindaSeLancam(pedido: {
  contas: readonly ContaFixa[]
  /** Deste mês em diante. */
  lancadas: readonly Lancada[]
  hoje: Dia
  ate: Dia
  feriadosExtras?: Feriados['feriadosExtras']
}): Despesa[] {
  const { contas, lancadas, hoje, ate, feriadosExtras } = pedido
  // The search runs past ate because a bill may be paid before it is due: with ate at 2024-03-20
  // it reaches 2024-04-20, which brings in April. The ids are the ones a real launch would use.
  return mesesEntre(hoje.slice(0, 7), somarDias(ate, DIAS_ANTES_DE_VENCER)).flatMap(mes =>
    contasPorLancarNoMes(contas, lancadas, mes).map(conta => ({
      ...despesaDaContaFixa(conta, mes, { feriadosExtras }, 'rotina'),
      id: idDaContaFixaNoMes(conta.id, mes),
    })),
  )
}

/**
 * Ends in "e" on purpose: the caller completes the sentence.
 */
export const aindaSeLanca = (descricao: string, mes: Mes | undefined): string =>
  `"${descricao}" se repete, e a conta de ${mesBr(mes)} ainda vai ser lançada sozinha. Se é esta, use "Lançar agora" em Contas recorrentes e`

/** O primeiro mês que falta lançar, do atual em diante. O que ficou para trás pagou-se por fora, ou com o modelo desligado. */
export function proximaCompetenciaDaContaFixa(
  conta: ContaFixa,
  despesas: readonly Lancada[],
  hoje: Dia,
  fechadoAte?: string | null,
): Mes | null {
  const lancadas = chavesLancadas(despesas)
  const atual = hoje.slice(0, 7)
  // Looks 60 months ahead at most. A closed month is skipped like a launched one, and null means
  // nothing is left in that span.
  const meses = mesesDaContaFixa(conta, atual, mesMais(atual, HORIZONTE_EM_MESES))
  return (
    meses.find(mes => !lancadas.has(chaveDaContaFixa(conta.id, mes)) && !competenciaFechada(mes, fechadoAte)) ?? null
  )
}

export interface ContaPrevista {
  chave: string
  conta: ContaFixa
  competencia: Mes
  vencimento: Dia
  valorCentavos: number
  estimado: boolean
}

interface PedidoDasPrevistas extends Feriados {
  contas: readonly ContaFixa[]
  despesas: readonly Lancada[]
  hoje: Dia
  de?: Dia
  ate?: Dia
  mes?: Mes
  empresaId?: string
  empresaDe: EmpresaQueDeve
  fornecedor?: string
}

/**
 * Supplier names match regardless of case and outer spaces; a missing name counts as empty.
 */
const semCaixa = (nome = '') => nome.trim().toLowerCase()

/**
 * Forecast bills not yet launched, by due date and then by description. Months are generated with
 * some slack and noPeriodo makes the final cut, because the filter is about the due date and not
 * the competencia.
 */
export function previstasDasContasFixas(pedido: PedidoDasPrevistas): ContaPrevista[] {
  const { hoje, de, ate, mes, empresaId, empresaDe, fornecedor } = pedido
  const atual = hoje.slice(0, 7)
  const ultimo = mes || ate?.slice(0, 7) || mesMais(atual, MESES_PREVISTOS)
  // Sorting two months and taking the second gives the later one: with today in 2024-05 and de in
  // 2024-03, the start is 2024-05. The line below takes the first, the earlier one.
  const primeiro = [atual, mes || de?.slice(0, 7) || atual].sort()[1]!
  // One month beyond ultimo is generated so that the due date decides at the edge, never going
  // past 60 months from now. With ate in 2024-07, the limit is 2024-08.
  const limite = [mesMais(ultimo, 1), mesMais(atual, HORIZONTE_EM_MESES)].sort()[0]!
  const lancadas = chavesLancadas(pedido.despesas)
  // Bills due before today are not forecast. Without ate, the due date may go up to the end of
  // ultimo.
  const noPeriodo = (dia: Dia) => dia >= hoje && (!de || dia >= de) && (ate ? dia <= ate : dia.slice(0, 7) <= ultimo)
  return pedido.contas
    .filter(conta => passaNaEmpresa(empresaDe(conta), empresaId))
    .filter(conta => !fornecedor || semCaixa(conta.fornecedorNome) === semCaixa(fornecedor))
    .flatMap(conta =>
      mesesDaContaFixa(conta, primeiro, limite).map(competencia => ({
        chave: chaveDaContaFixa(conta.id, competencia),
        conta,
        competencia,
        vencimento: vencimentoDoMes(conta, competencia, pedido),
        valorCentavos: valorDoMes(conta),
        estimado: !!conta.valorEstimado,
      })),
    )
    .filter(uma => !lancadas.has(uma.chave) && (!mes || uma.competencia === mes) && noPeriodo(uma.vencimento))
    .sort((a, b) => a.vencimento.localeCompare(b.vencimento) || compararTexto(a.conta.descricao, b.conta.descricao))
}
