/*
 * Handles the choice of asset types, comparing names by their normalised form while keeping a
 * written form for display.
 */
import { compararTexto } from '@/data/texto/basico'
import { normalizarTipo } from '../bens/nomesDeTipo'

/** Os do catálogo e os marcados que ele não tem, cada um uma vez, como o catálogo o escreve. */
export function tiposParaEscolher(catalogo: readonly { nome: string }[], marcados: readonly string[]): string[] {
  const porForma = new Map<string, string>()
  // The catalogue goes first and the first spelling of each form stays, so a marked name that
  // differs only in writing does not appear twice.
  for (const nome of [...catalogo.map(tipo => tipo.nome), ...marcados])
    if (!porForma.has(normalizarTipo(nome))) porForma.set(normalizarTipo(nome), nome)
  return [...porForma.values()].sort(compararTexto)
}

/**
 * A search that normalises to nothing matches each name, because any text includes the empty one.
 */
export function nomeDeTipoCasa(nome: string, busca: string): boolean {
  const procurado = normalizarTipo(busca)
  const inteiro = normalizarTipo(nome)
  return inteiro.includes(procurado)
}

export const estaMarcado = (nome: string, marcados: readonly string[]): boolean =>
  marcados.some(marcado => normalizarTipo(marcado) === normalizarTipo(nome))

/**
 * Returns a new list either way; unmarking removes each spelling with the same normalised form.
 */
export const alternarTipo = (nome: string, marcados: readonly string[]): string[] =>
  estaMarcado(nome, marcados)
    ? marcados.filter(marcado => normalizarTipo(marcado) !== normalizarTipo(nome))
    : [...marcados, nome]

export function fraseDosMarcados(marcados: readonly string[]): string {
  if (!marcados.length) return 'Nenhum tipo marcado.'
  const quantos = marcados.length === 1 ? '1 tipo marcado' : `${marcados.length} tipos marcados`
  return `${quantos}: ${marcados.toSorted(compararTexto).join(', ')}.`
}
