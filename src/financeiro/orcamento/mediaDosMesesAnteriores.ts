/*
 * Averages spending by category, and revenue, over a set of base months, then turns that average
 * into a budget change. The change carries just what the existing budget lacks, with the same
 * value in all twelve months.
 */
import type { Mes } from '@/data/calendario/dias'
import { type Orcamento, valorEmTodosOsMeses } from './orcamento'
import { realizadoPorMes, type TitulosDoOrcamento } from './realizadoPorMes'

export interface MediaDosMeses {
  valores: Record<string, number>
  receitaCentavos: number
  mesesUsados: Mes[]
}

export function mediaDosMesesAnteriores(pedido: TitulosDoOrcamento & { mesesBase: readonly Mes[] }): MediaDosMeses {
  const realizadoEm = realizadoPorMes(pedido)
  // A month with no movement leaves the divisor too; otherwise it would pull the average down.
  const mesesUsados = pedido.mesesBase.filter(
    mes => realizadoEm(mes).porCategoria.size > 0 || realizadoEm(mes).receitaCentavos > 0,
  )
  const somas = new Map<string, number>()
  let receita = 0
  for (const { porCategoria, receitaCentavos } of mesesUsados.map(realizadoEm)) {
    receita += receitaCentavos
    // A category absent from one of the used months counts as zero there, since the divisor is
    // common to all.
    for (const [id, { centavos }] of porCategoria) somas.set(id, (somas.get(id) ?? 0) + centavos)
  }
  // Rounds to whole reais but stays in centavos: 1,234.56 over one month gives 123500. The minimum
  // of 1 avoids dividing by zero when no month was used.
  const emReaisInteiros = (soma: number) => Math.round(soma / Math.max(1, mesesUsados.length) / 100) * 100
  return {
    valores: Object.fromEntries([...somas].map(([id, soma]) => [id, emReaisInteiros(soma)])),
    receitaCentavos: emReaisInteiros(receita),
    mesesUsados,
  }
}

export type MudancaNoOrcamento = Pick<Orcamento, 'valores' | 'receitaMeta'>

/** Só o que falta: a categoria que já tem teto, ainda que zero, fica como está. */
export function oQueAMediaPreenche(media: MediaDosMeses, orcamento?: MudancaNoOrcamento): MudancaNoOrcamento {
  // Looks at the category's entry for the whole year, not at one month: a ceiling set for June
  // alone already keeps the category out.
  const novas = Object.entries(media.valores).filter(([id]) => !orcamento?.valores?.[id])
  return {
    ...(novas.length && { valores: Object.fromEntries(novas.map(([id, valor]) => [id, valorEmTodosOsMeses(valor)])) }),
    ...(!orcamento?.receitaMeta && { receitaMeta: valorEmTodosOsMeses(media.receitaCentavos) }),
  }
}
