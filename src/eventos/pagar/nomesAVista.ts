import { emLista } from '@/data/texto/basico'

const QUANTOS = 8

/** Cada um uma vez; de muitos, os primeiros. */
export function nomesAVista(todos: readonly string[]): string {
  const nomes = [...new Set(todos)]
  const resto = nomes.length - QUANTOS
  return emLista(resto > 0 ? [...nomes.slice(0, QUANTOS), `mais ${resto}`] : nomes)
}
