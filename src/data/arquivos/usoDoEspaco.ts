/*
 * Turns a stored usage document, whose fields may be missing or malformed, into safe-to-display
 * numbers, and prepares its categories for listing. lerUsoDoEspaco does the tolerant reading
 * without rejecting the whole document over one bad field; usoPorCategoria takes the resulting
 * categories, adds catalogue names and sorts them.
 */
import { comoMapa } from '@nuvem/comum/valores'
import { compararTexto } from '../texto/basico'
import { CATEGORIA_DESCONHECIDA, categoriasDeArquivos, NOME_DA_DESCONHECIDA } from './categorias'

export interface UsoDaCategoria {
  bytes: number
  arquivos: number
}

export interface UsoDoEspaco {
  usadoBytes: number
  arquivos: number
  categorias: Record<string, UsoDaCategoria>
  recontadoEm: string | null
  atualizadoEm: string | null
  /** O total está guardado, mas não é um número. */
  ilegivel: boolean
}

/**
 * Numeric text counts, so "2048" gives 2048, and negatives rise to 0. Blank text stays text and
 * gives null, since Number would turn it into 0. Null lets callers tell "illegible" from a real
 * zero.
 */
function lerNumero(valor: unknown): number | null {
  const numero = typeof valor === 'string' && valor.trim() ? Number(valor) : valor
  return typeof numero === 'number' && Number.isFinite(numero) ? Math.max(0, numero) : null
}
const lerInteiro = (valor: unknown): number => Math.round(lerNumero(valor) ?? 0)
const lerTexto = (valor: unknown): string | null => (typeof valor === 'string' && valor ? valor : null)

export function lerUsoDoEspaco(documento: unknown): UsoDoEspaco {
  const { usadoBytes, arquivos, categorias, recontadoEm, atualizadoEm } = comoMapa(documento)
  const lidas = Object.entries(comoMapa(categorias)).flatMap(([id, valor]) => {
    const uso = comoMapa(valor)
    // One legible number is enough to keep the category; the other then reads as 0.
    const legivel = lerNumero(uso.bytes) !== null || lerNumero(uso.arquivos) !== null
    return legivel ? [[id, { bytes: lerNumero(uso.bytes) ?? 0, arquivos: lerInteiro(uso.arquivos) }] as const] : []
  })
  // An absent or null total reads as 0 without being flagged; only a value that is present and
  // illegible sets the flag.
  return {
    usadoBytes: lerNumero(usadoBytes) ?? 0,
    arquivos: lerInteiro(arquivos),
    categorias: Object.fromEntries(lidas),
    recontadoEm: lerTexto(recontadoEm),
    atualizadoEm: lerTexto(atualizadoEm),
    ilegivel: (usadoBytes ?? null) !== null && lerNumero(usadoBytes) === null,
  }
}

export interface CategoriaEmUso extends UsoDaCategoria {
  id: string
  nome: string
  modulo: string
  dica: string | null
}

/** As categorias que ocupam alguma coisa, da que mais ocupa para a que menos ocupa. */
export function usoPorCategoria(categorias: Readonly<Record<string, UsoDaCategoria>>): CategoriaEmUso[] {
  return Object.entries(categorias)
    .filter(([, { bytes, arquivos }]) => bytes > 0 || arquivos > 0)
    .map(([id, uso]) => {
      // The own-property check stops an id such as "constructor" from finding something inherited
      // by the catalogue object. An id outside the catalogue is shown by the id itself.
      const conhecida = Object.hasOwn(categoriasDeArquivos, id) ? categoriasDeArquivos[id] : undefined
      return {
        id,
        ...uso,
        nome: conhecida?.nome ?? (id === CATEGORIA_DESCONHECIDA ? NOME_DA_DESCONHECIDA : id),
        modulo: conhecida?.modulo ?? 'Sistema',
        dica: conhecida?.dica ?? null,
      }
    })
    .sort((a, b) => b.bytes - a.bytes || compararTexto(a.nome, b.nome))
}
