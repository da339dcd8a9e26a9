/*
 * Reads colours and fills from stored values, turns fills into CSS and mixes lighter or darker
 * shades. The readers come first in the path: the mixing functions expect the six-digit form that
 * corOuNada returns.
 */
import type { Preenchimento } from '../tipos'

const CURTA = /^#[0-9a-f]{3}$/i
const INTEIRA = /^#[0-9a-f]{6}$/i

/** "#rrggbb"; vazio para o que não é uma cor. Vai para atributos de estilo: nada além disto passa. */
export function corOuNada(valor: unknown): string {
  if (typeof valor !== 'string') return ''
  const cor = valor.trim()
  if (INTEIRA.test(cor)) return cor
  // Doubles each digit: "#1af" becomes "#11aaff".
  return CURTA.test(cor) ? `#${[...cor.slice(1)].map(c => c + c).join('')}` : ''
}

export function preenchimentoOuNulo(valor: unknown): Preenchimento | null {
  if (typeof valor !== 'object' || valor === null) return corOuNada(valor) || null
  const { cor, cor2, angulo } = valor as Record<string, unknown>
  const primeira = corOuNada(cor)
  const segunda = corOuNada(cor2)
  // A gradient with one readable colour becomes that solid colour; with none, it is null.
  if (!primeira || !segunda) return primeira || segunda || null
  // Number.isFinite doesn't convert, so an angle stored as "90" also falls back to 180.
  return { cor: primeira, cor2: segunda, angulo: Number.isFinite(angulo) ? Number(angulo) : 180 }
}

export const preenchimentoEmCss = (valor: Preenchimento): string =>
  typeof valor === 'string' ? valor : `linear-gradient(${valor.angulo}deg,${valor.cor},${valor.cor2})`

/**
 * The offsets skip the "#" and need two digits per channel.
 */
const componentes = (cor: string) => [1, 3, 5].map(i => Number.parseInt(cor.slice(i, i + 2), 16))

/**
 * Moves each channel towards "com" by the fraction "parte": "#1e3a8a" lightened by 0.25 goes from
 * 30, 58, 138 to 86, 107, 167, or "#566ba7".
 */
function misturar(cor: string, com: number, parte: number): string {
  const [r, g, b] = componentes(cor).map(c => Math.round(c + (com - c) * parte))
  return `#${[r, g, b].map(c => c!.toString(16).padStart(2, '0')).join('')}`
}

export const clarear = (cor: string, parte: number): string => misturar(cor, 255, parte)
export const escurecer = (cor: string, parte: number): string => misturar(cor, 0, parte)
