/*
 * Gathers every figure the panel shows from one request: six months of results, cash generation,
 * depreciation, missing payroll, receivables, budget and calendar. The request is first cut down
 * to the chosen company, and that cut feeds all the figures except the budget, which takes the
 * uncut request. Depreciation is worked out before the results because it enters them as extra
 * expenses. Everything is computed from the arguments, with no reading or writing of its own.
 */
import type { Ativo } from '@/almoxarifado/tipos'
import { recortarPorEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ORIGEM_DOS_EVENTOS } from '@/data/lancamentos/despesa'
import { ultimosMeses } from '@/faturamento/central/periodoDaCentral'
import { agingNaData } from '@/faturamento/central/recebiveis'
import { empresasSemFolha, mesesSemFolha } from '../../custoDaFolha/mesesSemFolha'
import { montarDfc } from '../../demonstrativos/resumos/montarDfc'
import { dresMesAMes } from '../../demonstrativos/resumos/montarDre'
import { compararOrcamento } from '../../orcamento/compararOrcamento'
import { type Orcamento, orcamentoDoMes } from '../../orcamento/orcamento'
import { depreciacaoPorMes, despesasDaDepreciacao } from '../../projecao/depreciacao'
import type { TributosEstimados } from '../../projecao/tributos/tributosEstimados'
import type { FechamentoFinanceiro } from '../fechamentoDoMes'
import type { PedidoDoPacote } from '../pacote/pacoteDoContador'
import { calendarioDoPainel } from './calendarioDoPainel'

/**
 * Shared with usePainelFinanceiro, which loads titles for the same span; the two must move
 * together or the oldest months would be computed without their titles.
 */
export const MESES_DO_PAINEL = 6
const MAIORES_DEVEDORES = 5

/**
 * Titles without a due date stay outside the aging total, so they are added back for the open
 * amount. Sorting uses toSorted, which leaves the aging's own list untouched. A client missing
 * from the register shows as a dash instead of breaking the card.
 */
function carteiraDeHoje({ faturas, clientes, hoje }: PedidoDoPacote) {
  const { totalCentavos, vencidoCentavos, semData, porCliente } = agingNaData(faturas, hoje)
  const cadastro = mapaPorId(clientes)
  return {
    totalAbertoCentavos: totalCentavos + semData.centavos,
    vencidoCentavos,
    maioresDevedores: porCliente
      .toSorted((a, b) => b.totalCentavos - a.totalCentavos)
      .slice(0, MAIORES_DEVEDORES)
      .map(um => ({
        nome: cadastro.get(um.clienteId)?.nome ?? '—',
        emAbertoCentavos: um.totalCentavos,
        vencidoCentavos: um.vencidoCentavos,
      })),
  }
}

/** O do grupo inteiro, qualquer que seja a empresa escolhida, e como a tela do orçamento o mostra: só com o que está lançado. */
function orcamentoDoGrupo(pedido: PedidoDoPacote, orcamentos: readonly Orcamento[]) {
  const mes = pedido.competencia
  const despesas = pedido.despesas.filter(({ origem }) => origem !== ORIGEM_DOS_EVENTOS)
  const comparacao = compararOrcamento({ ...pedido, despesas, mes, orcamento: orcamentoDoMes(orcamentos, mes) })
  const estourados = comparacao.linhas.filter(({ situacao }) => situacao === 'estourado')
  // Without a budget the card is hidden, unless some category is already over: an overrun against
  // a total of zero still has to be seen.
  if (!comparacao.totalOrcadoCentavos && !estourados.length) return null
  return {
    orcadoCentavos: comparacao.totalOrcadoCentavos,
    realizadoCentavos: comparacao.totalRealizadoCentavos,
    estourados,
  }
}

interface AoLadoDosTitulos {
  /** Vazio para quem olha só uma parte do grupo. */
  ativos: readonly Ativo[]
  fechamentos: readonly FechamentoFinanceiro[]
  orcamentos: readonly Orcamento[]
  /**
   * When false, mesesSemFolha gets an empty invoice list; the other figures keep their invoices.
   */
  temEquipe: boolean
  tributos: Pick<TributosEstimados, 'itens' | 'totalCentavos'> | null
}

export function numerosDoPainel(
  pedido: PedidoDoPacote,
  { ativos, fechamentos, orcamentos, temEquipe, tributos }: AoLadoDosTitulos,
) {
  const { competencia: mes, empresaId, hoje } = pedido
  // The cut is spread last so that its lists replace those of the full request; in the opposite
  // order the company filter would be undone.
  const recorte = { ...pedido, ...recortarPorEmpresa({ ...pedido, empresaId }) }
  const meses = ultimosMeses(mes, MESES_DO_PAINEL)
  const depreciacao = depreciacaoPorMes({ despesas: recorte.despesas, ativos, fechamentos, meses })
  // Depreciation goes into a separate list used for the monthly results alone. Cash flow and
  // calendar keep recorte.despesas, since depreciation is neither paid nor due on any day.
  const despesas = [...recorte.despesas, ...despesasDaDepreciacao(depreciacao)]
  const seisMeses = dresMesAMes({ ...recorte, despesas }, meses).map(({ resultadoCentavos, margemPct, ...dre }) => ({
    mes: dre.competenciaDe,
    receitaCentavos: dre.receitaBrutaCentavos,
    resultadoCentavos,
    margemPct,
  }))
  // Takes the last month as the selected one, so it depends on meses ending in mes.
  const doMes = seisMeses.at(-1)!
  const { geracaoOperacionalCentavos } = montarDfc({ ...recorte, meses: [mes] }).totais
  // After-tax example: a result of 1_000_00 with 150_00 estimated gives 850_00; with no items it
  // is null, not the untaxed result. A month without a depreciation entry counts as 0.
  return {
    mes,
    seisMeses,
    resultado: {
      ...doMes,
      // Sem nada estimado, falta o regime das empresas, ou os tributos já estão lançados entre os custos.
      depoisDosTributosCentavos: tributos?.itens.length ? doMes.resultadoCentavos - tributos.totalCentavos : null,
      geracaoOperacionalCentavos,
    },
    depreciacaoCentavos: depreciacao.porMes.find(({ competencia }) => competencia === mes)?.centavos ?? 0,
    semFolha: mesesSemFolha({ ...recorte, faturas: temEquipe ? recorte.faturas : [], meses }),
    empresasSemFolha: empresasSemFolha({ ...recorte, meses }),
    carteira: carteiraDeHoje(recorte),
    orcamento: orcamentoDoGrupo(pedido, orcamentos),
    dias: calendarioDoPainel(recorte.faturas, recorte.despesas, hoje),
  }
}

export type NumerosDoPainel = ReturnType<typeof numerosDoPainel>
