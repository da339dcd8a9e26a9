/*
 * Groups expenses by their free-text category and suggests a matching category from the chart of
 * accounts for each group. Expenses with no text are left out of the groups and returned as a
 * count.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Despesa } from '@/data/lancamentos/despesa'
import { paraComparar } from '@/data/texto/basico'
import { categoriaDoTextoLegado } from '../../plano/classificacao'
import type { CategoriaFinanceira } from '../../plano/planoDeContas'

export interface GrupoDeTexto {
  texto: string
  quantos: number
  valorCentavos: number
  ids: string[]
  categoriaId: string | null
  origem: 'de-para' | 'nome' | null
}

/**
 * Blank text counts as missing, so a category of spaces falls through to the legacy text.
 */
const textoDe = ({ categoria, categoriaLegado }: Despesa) => categoria?.trim() || categoriaLegado?.trim() || ''

function sugerir(texto: string, ativas: readonly CategoriaFinanceira[]): Pick<GrupoDeTexto, 'categoriaId' | 'origem'> {
  // The search runs over active categories: if the mapped one is archived, the name comparison
  // still gets its turn.
  const dePara = ativas.find(({ id }) => id === categoriaDoTextoLegado(texto))
  const achada = dePara ?? ativas.find(({ nome }) => paraComparar(nome) === paraComparar(texto))
  return { categoriaId: achada?.id ?? null, origem: dePara ? 'de-para' : achada ? 'nome' : null }
}

/** Primeiro o que ninguém soube classificar. */
export function agruparPorTextoDeCategoria(despesas: readonly Despesa[], categorias: readonly CategoriaFinanceira[]) {
  const comTexto = despesas.filter(textoDe)
  const ativas = categorias.filter(({ arquivada }) => !arquivada)
  // Texts are compared in normalised form, so 'Luz' and ' LUZ ' share a group labelled by the
  // first one, trimmed. Groups without a suggestion sort first (0 before 1), then larger groups.
  const grupos = [...agruparPor(comTexto, conta => paraComparar(textoDe(conta))).values()]
    .map(
      (contas): GrupoDeTexto => ({
        texto: textoDe(contas[0]!),
        quantos: contas.length,
        valorCentavos: contas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
        ids: contas.map(({ id }) => id),
        ...sugerir(textoDe(contas[0]!), ativas),
      }),
    )
    .sort((a, b) => Number(!!a.categoriaId) - Number(!!b.categoriaId) || b.quantos - a.quantos)
  return { grupos, semTexto: despesas.length - comTexto.length }
}
