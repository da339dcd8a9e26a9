/*
 * Sorts payslips for printing by a chosen field, with ties settled by name and then by
 * registration number. Each order is a label plus a function that reads its text from an item, and
 * a single comparison serves them all.
 */
import { compararTexto } from '@/data/texto/basico'
import type { DocumentoDePagamento } from '../documento'

/**
 * Values given beside the document win over those inside it; an empty one falls back to the
 * document.
 */
interface Ordenavel {
  doc: DocumentoDePagamento
  posto?: string | null
  empresaNome?: string | null
}

type Texto = string | null | undefined

const postoDe = ({ posto, doc }: Ordenavel) => posto || doc.pessoa.posto
/** Com zeros à esquerda, a 9 vem antes da 10. */
const matriculaDe = ({ doc }: Ordenavel) => (doc.pessoa.matricula || null)?.padStart(20, '0')

export const ORDENS_DE_IMPRESSAO = {
  nome: { rotulo: 'Nome', de: ({ doc }) => doc.pessoa.nome },
  matricula: { rotulo: 'Matrícula', de: matriculaDe },
  posto: { rotulo: 'Local de trabalho', de: postoDe },
  empresa: { rotulo: 'Empresa', de: ({ empresaNome, doc }) => empresaNome || doc.empresa.nome },
  departamento: { rotulo: 'Departamento', de: item => item.doc.pessoa.departamento || postoDe(item) },
} satisfies Record<string, { rotulo: string; de: (item: Ordenavel) => Texto }>

export type OrdemDeImpressao = keyof typeof ORDENS_DE_IMPRESSAO

/**
 * Compares emptiness first: empty against filled gives 1 - 0 = 1 and goes after. Two filled or two
 * empty texts give 0 and move on to the text comparison.
 */
const vaziosNoFim = (a: Texto, b: Texto): number => Number(!a) - Number(!b) || compararTexto(a, b)

/**
 * Returns a new array and leaves the caller's list as it was.
 */
export function ordenarParaImpressao<T extends Ordenavel>(itens: readonly T[], ordem: OrdemDeImpressao): T[] {
  const { de } = ORDENS_DE_IMPRESSAO[ordem]
  return itens.toSorted(
    (a, b) =>
      vaziosNoFim(de(a), de(b)) ||
      compararTexto(a.doc.pessoa.nome, b.doc.pessoa.nome) ||
      vaziosNoFim(matriculaDe(a), matriculaDe(b)),
  )
}
