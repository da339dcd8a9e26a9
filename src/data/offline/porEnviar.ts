import { nuvemAtual } from '@nuvem/cliente/nuvem'

type Quantos = () => Promise<number>

/** As filas que não são a das gravações: fotos, documentos do estoque. */
const filas = new Set<Quantos>()

export function contarAntesDeSair(quantos: Quantos): () => void {
  filas.add(quantos)
  return () => void filas.delete(quantos)
}

/** Se alguma coisa de quem está aqui ainda não chegou ao servidor. */
export async function haPorEnviar(): Promise<boolean> {
  if (nuvemAtual().quantasEsperam) return true
  return (await Promise.all(Array.from(filas, quantos => quantos().catch(() => 0)))).some(n => n > 0)
}

/** Chama quando muda o que espera neste aparelho. */
export const ouvirEspera = (avisar: () => void): (() => void) => nuvemAtual().aoMudarEspera(avisar)
