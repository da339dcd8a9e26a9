/*
 * Reads the colours stored in a deck, which may be literal values or names that follow the theme.
 * `normalizarCor` and `corOuNomeDoTema` serve for storing, and `corDoTema` turns either kind into
 * a colour to draw with.
 */
import { ehCorDaMarca, luminancia } from '@/data/ui/cor'
import type { CorDoDeck, NomeDeCor, TemaResolvido } from './tipos'

const NOMES_DE_COR: ReadonlySet<string> = new Set<NomeDeCor>([
  'prim',
  'acento',
  'texto',
  'texto2',
  'sup',
  'fundo',
  'borda',
  'claro',
  'escuro',
  'tema',
])

export const normalizarCor = (valor: unknown): string | null => (ehCorDaMarca(valor) ? valor.toLowerCase() : null)

export const corOuNomeDoTema = (valor: unknown, padrao: CorDoDeck): CorDoDeck =>
  normalizarCor(valor) ?? (typeof valor === 'string' && NOMES_DE_COR.has(valor) ? valor : padrao)

/**
 * `claro` and `tema` are resolved first because they are not fields of the theme; the remaining
 * names are read straight from it.
 */
export function corDoTema(valor: unknown, tema: TemaResolvido, padrao = tema.texto): string {
  if (ehCorDaMarca(valor)) return valor
  if (valor === 'claro') return '#ffffff'
  if (valor === 'tema') return tema.texto
  return typeof valor === 'string' && NOMES_DE_COR.has(valor)
    ? tema[valor as Exclude<NomeDeCor, 'claro' | 'tema'>]
    : padrao
}

/** Um fundo que pede letra clara. */
export const ehEscura = (cor: string): boolean => luminancia(cor) < 0.18
