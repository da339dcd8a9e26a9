/*
 * Compares one month's budget with what was actually spent and invoiced. Ceilings come from the
 * yearly budget and spending from `realizadoPorMes`; joined by category, they give a percentage, a
 * projected closing and a situation. The lines come out worst first, then feed the totals and the
 * warnings.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { percentualSobre } from '../percentual'
import { type GrupoDeCategoria, planoOuPadrao } from '../plano/planoDeContas'
import { type Orcamento, valorDoMesNoAno } from './orcamento'
import { realizadoPorMes, type TitulosDoOrcamento } from './realizadoPorMes'
import { andamentoDoMes, ritmoDoMes } from './ritmoDoMes'

/**
 * The order is the sorting rank, and the type below derives from the same list, so a new situation
 * must be placed at its proper severity.
 */
const DA_PIOR_A_MELHOR = ['estourado', 'vai-estourar', 'sem-orcamento', 'atencao', 'dentro'] as const
const ATENCAO_PCT = 80

export type SituacaoDoOrcamento = (typeof DA_PIOR_A_MELHOR)[number]

export interface LinhaDoOrcamento {
  categoriaId: string
  nome: string
  grupo: GrupoDeCategoria
  orcadoCentavos: number
  realizadoCentavos: number
  /**
   * Null when there is no ceiling to measure against.
   */
  pct: number | null
  /**
   * Projected closing for the month; null when `ritmoDoMes` has no projection to give, as in a
   * month that is not the current one.
   */
  ritmoCentavos: number | null
  situacao: SituacaoDoOrcamento
  lancamentos: number
}

export interface ComparacaoDoOrcamento {
  mes: Mes
  linhas: LinhaDoOrcamento[]
  totalOrcadoCentavos: number
  totalRealizadoCentavos: number
  receita: { metaCentavos: number; realizadoCentavos: number; pct: number | null }
  avisos: string[]
}

/**
 * The order of the tests matters: spending already above the ceiling wins over a projection that
 * would also exceed it. Spending exactly equal to the ceiling is not an overrun.
 */
function situacaoDaCategoria(teto: number, gasto: number, ritmo: number | null): SituacaoDoOrcamento {
  if (!teto) return 'sem-orcamento'
  if (gasto > teto) return 'estourado'
  if ((ritmo ?? 0) > teto) return 'vai-estourar'
  // Multiplying both sides avoids a division. With a ceiling of 1,000.00, spending 800.00 is
  // already 'atencao' and 799.99 is still 'dentro'.
  return gasto * 100 >= teto * ATENCAO_PCT ? 'atencao' : 'dentro'
}

/**
 * Equal situations give zero, and the larger spending then comes first.
 */
const pelaGravidade = (a: LinhaDoOrcamento, b: LinhaDoOrcamento) =>
  DA_PIOR_A_MELHOR.indexOf(a.situacao) - DA_PIOR_A_MELHOR.indexOf(b.situacao) ||
  b.realizadoCentavos - a.realizadoCentavos

interface Pedido extends TitulosDoOrcamento {
  /**
   * May be missing altogether; the ceilings and the revenue target then count as zero.
   */
  orcamento: Pick<Orcamento, 'valores' | 'receitaMeta'> | null | undefined
  mes: Mes
  hoje: Dia
}

/** `realizadoEm` poupa a quem compara vários meses de passar de novo pelos títulos. */
export function compararOrcamento(pedido: Pedido, realizadoEm = realizadoPorMes(pedido)): ComparacaoDoOrcamento {
  const { categorias, orcamento, mes, hoje } = pedido
  const { porCategoria, semCategoria, receitaCentavos } = realizadoEm(mes)
  const andamento = andamentoDoMes(mes, hoje)
  const linhas = planoOuPadrao(categorias)
    .flatMap(({ id, nome, grupo }): LinhaDoOrcamento | [] => {
      const teto = valorDoMesNoAno(orcamento?.valores?.[id], mes)
      const { centavos: gasto = 0, lancamentos = 0 } = porCategoria.get(id) ?? {}
      // Revenue has its own comparison below, and a category with neither ceiling nor spending has
      // nothing to compare.
      if (grupo === 'receita-operacional' || (!teto && !gasto)) return []
      const ritmoCentavos = ritmoDoMes(gasto, andamento)
      return {
        categoriaId: id,
        nome,
        grupo,
        orcadoCentavos: teto,
        realizadoCentavos: gasto,
        ritmoCentavos,
        lancamentos,
        pct: percentualSobre(gasto, teto),
        situacao: situacaoDaCategoria(teto, gasto, ritmoCentavos),
      }
    })
    .sort(pelaGravidade)
  const metaCentavos = valorDoMesNoAno(orcamento?.receitaMeta, mes)
  const semTeto = linhas.filter(({ situacao }) => situacao === 'sem-orcamento').length
  const avisos: string[] = []
  if (semCategoria)
    avisos.push(
      `${semCategoria} lançamento(s) sem categoria ficam fora da comparação — categorize-os no Contas a Pagar.`,
    )
  if (semTeto)
    avisos.push(`${semTeto} categoria(s) com gasto e SEM teto definido — é por aí que o dinheiro vaza do orçamento.`)
  // The totals add up the lines above, so spending without a ceiling weighs on the realised side,
  // while uncategorised entries appear in neither and are just reported in the warning.
  return {
    mes,
    linhas,
    avisos,
    totalOrcadoCentavos: linhas.reduce((soma, linha) => soma + linha.orcadoCentavos, 0),
    totalRealizadoCentavos: linhas.reduce((soma, linha) => soma + linha.realizadoCentavos, 0),
    receita: { metaCentavos, realizadoCentavos: receitaCentavos, pct: percentualSobre(receitaCentavos, metaCentavos) },
  }
}
