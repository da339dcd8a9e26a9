/*
 * Builds the income statement by accrual for a range of months. Invoices and expenses are summed
 * in separate passes that share one month test, and `resumir` turns the sums into profit, result
 * and margin for the whole, for each posto, for the structure and for each sector. One title can
 * touch several months, because its amount, charges, discounts and credits are each tested against
 * their own month. `dresMesAMes` repeats the calculation month by month with the expenses already
 * sorted out.
 */
import { percorrerContasDeBeneficio } from '@/beneficios/pagar/rateioDoBeneficio'
import type { Mes } from '@/data/calendario/dias'
import { passaNaEmpresa, recortarPorEmpresa } from '@/data/empresa/escopo'
import { type ContratoDaEmpresa, empresaDaFatura, faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type Despesa, ehDaEquipeDosEventos } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import { percentualSobre } from '../../percentual'
import { classificador, mesDaData } from '../../plano/classificacao'
import { type CategoriaFinanceira, SEM_CATEGORIA } from '../../plano/planoDeContas'
import { ORIGEM_DA_DEPRECIACAO } from '../../projecao/depreciacao'
import { creditosDaFatura, descontoConcedido, descontoObtido, encargosDoTitulo } from '../dinheiroDosTitulos'
import {
  daMaiorParaAMenor,
  nomeDaCategoriaDaLinha,
  type PorCategoria,
  somaDasCategorias,
  somarNaCategoria,
  type TotalDaCategoria,
} from './porCategoria'

export interface ResumoDaDre {
  /** Já sem as notas de crédito dos meses. */
  receitaBrutaCentavos: number
  /**
   * Informative: it is not subtracted from the result.
   */
  retidoNaFonteCentavos: number
  custosCentavos: number
  despesasCentavos: number
  lucroBrutoCentavos: number
  /** Os juros e a multa recebidos, e os descontos obtidos. */
  receitasFinanceirasCentavos: number
  /** Os juros e a multa pagos, e os descontos concedidos. */
  despesasFinanceirasCentavos: number
  resultadoCentavos: number
  margemPct: number
  custosPorCategoria: TotalDaCategoria[]
  despesasPorCategoria: TotalDaCategoria[]
}

export interface ResultadoDaDre extends ResumoDaDre {
  competenciaDe: Mes
  competenciaAte: Mes
  /** Já contados nas receitas e nas despesas financeiras. */
  descontosObtidosCentavos: number
  descontosConcedidosCentavos: number
  porPosto: (ResumoDaDre & { postoId: string })[]
  /**
   * Holds the expenses without a posto, including those that also appear in `porSetor`; adding the
   * two would count them twice.
   */
  estrutura: ResumoDaDre
  porSetor: (ResumoDaDre & { centroCustoId: string })[]
  avisos: string[]
}

export interface EntradaDaDre {
  faturas: readonly Fatura[]
  despesas: readonly Despesa[]
  de: Mes
  ate: Mes
  categorias?: readonly CategoriaFinanceira[]
  /**
   * When set, it restricts both invoices and expenses.
   */
  empresaId?: string | null
  contratos?: readonly ContratoDaEmpresa[]
}

type NoPeriodo = (mes: Mes) => boolean

export const avisoDosSemCategoria = (n: number): string =>
  `${n} lançamento(s) sem categoria do plano de contas — aparecem agrupados como "Sem categoria".`

export const avisoDosSemCentro = (n: number): string =>
  `${n} lançamento(s) sem centro de custo entram em ESTRUTURA e não são rateados por posto.`

export const gastoDoResumo = ({ custosCentavos, despesasCentavos }: ResumoDaDre): number =>
  custosCentavos + despesasCentavos

function somarReceitas({ faturas, empresaId, contratos = [] }: EntradaDaDre, noPeriodo: NoPeriodo) {
  const contratosPorId = mapaPorId(contratos)
  const total = { bruto: 0, retido: 0, creditos: 0, financeiras: 0, descontos: 0, semEmpresa: 0 }
  // Only the invoices of the cut are wanted here, hence the empty list of expenses.
  for (const fatura of recortarPorEmpresa({ empresaId, faturas, despesas: [], contratos }).faturas) {
    if (faturaCancelada(fatura)) continue
    const encargos = encargosDoTitulo(fatura)
    // Charges are added before the test for issued or paid, so they count for any invoice that is
    // not cancelled.
    if (encargos && noPeriodo(encargos.mes)) total.financeiras += encargos.centavos
    if (!faturaEmitidaOuPaga(fatura)) continue
    const desconto = descontoConcedido(fatura)
    if (desconto && noPeriodo(desconto.mes)) total.descontos += desconto.centavos
    // A credit weighs on its own month, not on the invoice's. An invoice of 2025-03 with a credit
    // in 2025-04 adds to March's gross and lowers April's revenue.
    for (const { mes, centavos } of creditosDaFatura(fatura)) if (noPeriodo(mes)) total.creditos += centavos
    if (!noPeriodo(competenciaDaFatura(fatura))) continue
    total.bruto += brutoDaFatura(fatura)
    total.retido += paraCentavos(retencoesDaFatura(fatura)?.totalRetidoCentavos)
    // Counted only under a company filter, for invoices that entered the cut without a company of
    // their own.
    if (empresaId && !empresaDaFatura(fatura, contratosPorId)) total.semEmpresa++
  }
  return total
}

/**
 * Creates the entry on first use and returns the stored map itself, so what the caller adds to it
 * stays in `escopos`. A posto or sector with no expense therefore never appears in the result.
 */
function totaisDe(escopos: Map<string, PorCategoria>, id: string): PorCategoria {
  if (!escopos.has(id)) escopos.set(id, new Map())
  return escopos.get(id)!
}

function somarGastos({ despesas, categorias, empresaId }: EntradaDaDre, noPeriodo: NoPeriodo) {
  const classificar = classificador(categorias)
  const [tudo, estrutura]: [PorCategoria, PorCategoria] = [new Map(), new Map()]
  const [postos, setores] = [new Map<string, PorCategoria>(), new Map<string, PorCategoria>()]
  const total = { financeiras: 0, descontos: 0, semCategoria: 0, semCentro: 0 }
  const { avisos } = percorrerContasDeBeneficio(despesas, linha => {
    if (linha.status === 'Cancelada' || !passaNaEmpresa(linha.empresaId, empresaId)) return
    // Charges and discounts are tested by their own months before the line's month is checked;
    // after that check, a charge falling in this period on an expense of another month would be
    // lost.
    const encargos = encargosDoTitulo(linha)
    if (encargos && noPeriodo(encargos.mes)) total.financeiras += encargos.centavos
    const classe = classificar(linha)
    const desconto = classe.gastoOperacional && descontoObtido(linha)
    if (desconto && noPeriodo(desconto.mes)) total.descontos += desconto.centavos
    if (!noPeriodo(classe.mes)) return
    // Comes before the operational test, so a line without a category is counted for the warning
    // even if the next check drops it.
    if (!classe.categoria) total.semCategoria++
    if (!classe.gastoOperacional) return
    const parcela = {
      categoriaId: classe.categoriaId || SEM_CATEGORIA.id,
      nome: nomeDaCategoriaDaLinha(linha, classe),
      grupo: classe.grupo,
      valorCentavos: classe.centavos,
      lancamentos: 1,
    }
    // A bill divided among three postos, with two parts marked as extra, counts as one entry in
    // the overall total while all three values are added. Each posto still counts its own part as
    // an entry.
    somarNaCategoria(tudo, linha.parteExtraDoRateio ? { ...parcela, lancamentos: 0 } : parcela)
    // Event team expenses stay in the overall total only, so the postos plus the structure can add
    // up to less than the whole.
    if (ehDaEquipeDosEventos(linha)) return
    somarNaCategoria(linha.postoId ? totaisDe(postos, linha.postoId) : estrutura, parcela)
    if (linha.postoId) return
    if (linha.centroCustoId) somarNaCategoria(totaisDe(setores, linha.centroCustoId), parcela)
    else if (linha.origem !== ORIGEM_DA_DEPRECIACAO) total.semCentro++
  })
  return { ...total, tudo, estrutura, postos, setores, avisos }
}

/**
 * With revenue 1000000, costs 600000, expenses 250000, 10000 of financial income and 30000 of
 * financial expense, the gross profit is 400000 and the result 130000. Postos, structure and
 * sectors are summarised without revenue, so their result is simply minus what they spent.
 */
function resumir(gastos: PorCategoria, { receita = 0, retido = 0, recebidas = 0, pagas = 0 } = {}): ResumoDaDre {
  const todas = daMaiorParaAMenor(gastos)
  const custosPorCategoria = todas.filter(({ grupo }) => grupo === 'custo-operacional')
  // Takes every group other than cost, so nothing in `gastos` is left out of the result.
  const despesasPorCategoria = todas.filter(({ grupo }) => grupo !== 'custo-operacional')
  const custos = somaDasCategorias(custosPorCategoria)
  const despesas = somaDasCategorias(despesasPorCategoria)
  const resultadoCentavos = receita - custos - despesas + recebidas - pagas
  return {
    receitaBrutaCentavos: receita,
    retidoNaFonteCentavos: retido,
    custosCentavos: custos,
    despesasCentavos: despesas,
    lucroBrutoCentavos: receita - custos,
    receitasFinanceirasCentavos: recebidas,
    despesasFinanceirasCentavos: pagas,
    resultadoCentavos,
    margemPct: percentualSobre(resultadoCentavos, receita) ?? 0,
    custosPorCategoria,
    despesasPorCategoria,
  }
}

/**
 * Sorts from the largest spending to the smallest.
 */
const doMaiorGasto = (a: ResumoDaDre, b: ResumoDaDre) => gastoDoResumo(b) - gastoDoResumo(a)

/** O resultado pela competência. A depreciação calculada entra em `despesas` por conta de quem chama. */
export function montarDre(entrada: EntradaDaDre): ResultadoDaDre {
  const { de, ate } = entrada
  // Months written as 'YYYY-MM' compare correctly as text, and both ends are included. A title
  // without a month stays out.
  const noPeriodo: NoPeriodo = mes => !!mes && mes >= de && mes <= ate
  const receitas = somarReceitas(entrada, noPeriodo)
  const gastos = somarGastos(entrada, noPeriodo)
  // Credits may belong to invoices of earlier months, so revenue can be negative in a month with
  // little invoicing.
  const receita = receitas.bruto - receitas.creditos
  const avisos = [
    gastos.semCategoria > 0 && avisoDosSemCategoria(gastos.semCategoria),
    gastos.semCentro > 0 && avisoDosSemCentro(gastos.semCentro),
    receitas.semEmpresa > 0 &&
      `${receitas.semEmpresa} fatura(s) sem empresa definida entraram no recorte — informe a empresa no contrato para separar os CNPJs.`,
    receitas.creditos > 0 &&
      `${formatarCentavos(receitas.creditos)} em notas de crédito foram abatidos da receita desta competência (glosas e descontos concedidos após a emissão).`,
    receita === 0 &&
      gastos.tudo.size > 0 &&
      'Há custo lançado e nenhuma receita na competência — confira se as faturas do período já foram emitidas.',
  ]
  // The two sides cross: discounts obtained on expenses are income next to charges received, and
  // discounts granted on invoices are an expense next to charges paid.
  const financeiro = {
    recebidas: receitas.financeiras + gastos.descontos,
    pagas: gastos.financeiras + receitas.descontos,
  }
  return {
    ...resumir(gastos.tudo, { receita, retido: receitas.retido, ...financeiro }),
    competenciaDe: de,
    competenciaAte: ate,
    descontosObtidosCentavos: gastos.descontos,
    descontosConcedidosCentavos: receitas.descontos,
    porPosto: [...gastos.postos].map(([postoId, totais]) => ({ postoId, ...resumir(totais) })).sort(doMaiorGasto),
    estrutura: resumir(gastos.estrutura),
    porSetor: [...gastos.setores].map(([id, totais]) => ({ centroCustoId: id, ...resumir(totais) })).sort(doMaiorGasto),
    avisos: [...gastos.avisos, ...avisos.filter(aviso => aviso !== false)],
  }
}

/** Cada mês recebe só as contas que pesam nele: os rateios do período não se abrem de novo a cada um. */
export function dresMesAMes(entrada: Omit<EntradaDaDre, 'de' | 'ate'>, meses: readonly Mes[]): ResultadoDaDre[] {
  const porMes = new Map(meses.map(mes => [mes, [] as Despesa[]]))
  // An expense goes to the month of its competence and to that of its payment, since charges or
  // discounts may fall in the latter; `montarDre` then places each amount by its own month. The
  // `Set` keeps an expense whose two dates share a month from being pushed, and summed, twice.
  // Months that were not requested are ignored.
  for (const despesa of entrada.despesas)
    for (const mes of new Set([despesa.dataCompetencia, despesa.dataPagamento].map(mesDaData)))
      porMes.get(mes)?.push(despesa)
  // Invoices go whole to each month, because `montarDre` filters them itself. Results follow the
  // order of `meses`, and a repeated month yields a single statement.
  return [...porMes].map(([mes, despesas]) => montarDre({ ...entrada, despesas, de: mes, ate: mes }))
}
