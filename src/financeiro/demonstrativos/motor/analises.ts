/*
 * Fills in the analysis figures of a statement whose cells already have values, changing those
 * cells in place. One pass adds budget and deviation, the other the vertical and horizontal
 * percentages. Both walk the tree of rows and count on `celulas` having the same order as
 * `colunas`.
 */
import { mesesEntre } from '@/data/calendario/dias'
import type { Orcamento } from '../../orcamento/orcamento'
import { percentualSobre } from '../../percentual'
import { ehColunaDoPeriodo } from './colunas'
import type {
  CelulaDoDemonstrativo as Celula,
  ColunaDoDemonstrativo as Coluna,
  LinhaDoDemonstrativo as Linha,
} from './tipos'

const META_DE_RECEITA = 'receita-meta'

/**
 * Keeps "no figure" apart from zero: [null, 500, null] gives 500, while a list of nulls stays
 * null.
 */
const somaDoQueHa = (valores: readonly (number | null)[]): number | null =>
  valores.reduce((soma, valor) => (valor === null ? soma : (soma ?? 0) + valor), null)

function orcadoNaColuna(orcamentos: readonly Orcamento[], chave: string, coluna: Coluna): number | null {
  const { deDia, ateDia } = coluna
  // Columns without dates, such as the total or a cost centre, have no months to look up.
  if (!deDia || !ateDia || coluna.comparacao) return null
  const doMes = (mes: string) => {
    const orcamento = orcamentos.find(({ ano }) => String(ano) === mes.slice(0, 4))
    const valor = Number(
      (chave === META_DE_RECEITA ? orcamento?.receitaMeta : orcamento?.valores?.[chave])?.[mes.slice(5)],
    )
    return Number.isFinite(valor) ? Math.round(valor) : null
  }
  return somaDoQueHa(mesesEntre(deDia.slice(0, 7), ateDia).map(doMes))
}

function orcar(celula: Celula, orcado: number | null): void {
  if (orcado === null) return
  celula.orcadoCentavos = orcado
  // A value of 900 against a budget of 1000 gives a deviation of -100, measured over the 1000.
  celula.desvioCentavos = celula.valorCentavos - orcado
  celula.desvioPct = percentualSobre(celula.desvioCentavos, orcado)
}

export function aplicarOrcamento(
  linhas: readonly Linha[],
  colunas: readonly Coluna[],
  orcamentos: readonly Orcamento[],
) {
  for (const { id, celulas, filhos } of linhas) {
    const chave = id === 'receita-bruta' ? META_DE_RECEITA : id.startsWith('cat:') && id.slice('cat:'.length)
    const proprios = colunas.map(coluna => (chave ? orcadoNaColuna(orcamentos, chave, coluna) : null))
    // The children go first because the parent may need their budgets just below.
    aplicarOrcamento(filhos, colunas, orcamentos)
    const vemDosFilhos = filhos.some(filho => filho.celulas.some(({ orcadoCentavos }) => orcadoCentavos !== null))
    for (const [i, coluna] of colunas.entries()) {
      if (coluna.comparacao) continue
      // One budgeted child is enough for the row to use the sum of its children instead of its own
      // budget; a column where they have none then gets 0.
      if (vemDosFilhos) orcar(celulas[i]!, somaDoQueHa(filhos.map(filho => filho.celulas[i]!.orcadoCentavos)) ?? 0)
      else orcar(celulas[i]!, ehColunaDoPeriodo(coluna) ? proprios[i]! : somaDoQueHa(proprios))
    }
  }
}

/** A vertical é sobre a primeira linha; a horizontal, sobre o período da esquerda. */
export function aplicarAvEAh(linhas: readonly Linha[], colunas: readonly Coluna[], base = linhas[0]!): void {
  // Horizontal analysis needs a dated neighbour on the left with the same `modo`, so realized is
  // not compared with forecast.
  const temAh = colunas.map(
    (coluna, i) => !!coluna.deDia && !!colunas[i - 1]?.deDia && coluna.modo === colunas[i - 1]!.modo,
  )
  for (const { tipo, celulas, filhos } of linhas) {
    if (tipo === 'indicador') continue
    for (const [i, celula] of celulas.entries()) {
      const antes = celulas[i - 1]?.valorCentavos ?? 0
      celula.av = percentualSobre(celula.valorCentavos, base.celulas[i]!.valorCentavos)
      // The absolute base keeps the sign of the change: from -200 to -100 is +100 over 200, a
      // rise.
      if (temAh[i]) celula.ah = percentualSobre(celula.valorCentavos - antes, Math.abs(antes))
    }
    // Passing `base` on keeps the vertical analysis over the top first row rather than each
    // group's first child.
    aplicarAvEAh(filhos, colunas, base)
  }
}
