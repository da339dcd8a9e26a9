/*
 * Reads a spreadsheet and proposes the financial categories that the plan still lacks, without
 * storing anything. The header row tells which columns hold name, group and subgroup; each later
 * row then becomes a proposal, is counted as already existing, or is skipped. Names are compared
 * in normalised form, both against the plan and among the rows.
 */
import type { Celula } from '@/data/planilha/celula'
import { paraComparar, pluralizar } from '@/data/texto/basico'
import { somaDoTexto } from '@/data/texto/somaDoTexto'
import { type CategoriaFinanceira, type GrupoDeCategoria, novoIdDeCategoria } from './planoDeContas'

export type PropostaDeCategoria = Pick<CategoriaFinanceira, 'id' | 'nome' | 'grupo' | 'subgrupo'>

export interface CategoriasLidas {
  propostas: PropostaDeCategoria[]
  /** Os títulos das colunas reconhecidas. */
  colunas: string[]
  avisos: string[]
}

const TITULOS = {
  nome: ['categoria', 'nome da categoria', 'nome', 'conta', 'descricao'],
  grupo: ['grupo', 'tipo', 'natureza'],
  subgrupo: ['subgrupo', 'sub grupo'],
}

/**
 * The first match wins, so the order matters: "receita de investimento" goes to `investimento`.
 */
const PISTAS: [RegExp, GrupoDeCategoria][] = [
  [/investimento/, 'investimento'],
  [/financiamento/, 'financiamento'],
  [/receita|entrada/, 'receita-operacional'],
  [/custo/, 'custo-operacional'],
]

export const categoriaComONome = (nome: string, categorias: readonly CategoriaFinanceira[]) =>
  categorias.find(categoria => paraComparar(categoria.nome) === paraComparar(nome))

/** Dois que importem a mesma categoria ao mesmo tempo ficam com uma só; a que já mudou de nome fica com o id dela. */
function idPeloNome(nome: string, plano: readonly CategoriaFinanceira[]): string {
  const id = `cat-${somaDoTexto(paraComparar(nome))}${somaDoTexto(paraComparar(nome), paraComparar(nome).length)}`
  // Called for names the plan doesn't have, so a category already holding this id must have been
  // renamed since. The new one then gets a random id and doesn't overwrite it.
  return plano.some(categoria => categoria.id === id) ? novoIdDeCategoria() : id
}

/** A primeira linha é o cabeçalho. O que o plano já tem não se propõe de novo. */
export function lerCategoriasDaPlanilha(
  [cabecalho = [], ...linhas]: readonly (readonly Celula[])[],
  plano: readonly CategoriaFinanceira[],
): CategoriasLidas {
  const titulos = cabecalho.map(paraComparar)
  // The order of accepted titles beats the order of columns: with "Nome" to the left of
  // "Categoria", the latter is used. -1 means no such column.
  const coluna = (aceitos: string[]) => aceitos.map(titulo => titulos.indexOf(titulo)).find(i => i >= 0) ?? -1
  const lugares = [TITULOS.nome, TITULOS.grupo, TITULOS.subgrupo].map(coluna)
  if (lugares[0] === -1)
    return { propostas: [], colunas: [], avisos: ['Não achei a coluna "Categoria" (ou "Nome") na primeira linha.'] }
  const propostas = new Map<string, PropostaDeCategoria>()
  let existentes = 0
  for (const linha of linhas) {
    // A missing column has index -1, which reads as undefined and becomes empty text, the same as
    // a blank cell.
    const [nome = '', grupo, subgrupo] = lugares.map(i => String(linha[i] ?? '').trim())
    // The first row with a given name wins; later ones don't change its group or subgroup.
    if (!nome || propostas.has(paraComparar(nome))) continue
    const pista = PISTAS.find(([forma]) => forma.test(paraComparar(grupo)))
    if (categoriaComONome(nome, plano)) existentes++
    else {
      const id = idPeloNome(nome, plano)
      // With no clue in the group cell, the category falls into operating expenses.
      propostas.set(paraComparar(nome), { id, nome, grupo: pista?.[1] ?? 'despesa-operacional', subgrupo })
    }
  }
  return {
    propostas: [...propostas.values()],
    colunas: lugares.flatMap(i => (i < 0 ? [] : String(cabecalho[i]))),
    avisos: [
      ...(lugares[1] === -1 ? ['Sem a coluna "Grupo", todas vêm como despesa: confira uma a uma.'] : []),
      ...(existentes
        ? [
            `${pluralizar(existentes, 'categoria já está no plano e ficou', 'categorias já estão no plano e ficaram')} de fora.`,
          ]
        : []),
    ],
  }
}
