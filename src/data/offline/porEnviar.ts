import { BancoDoAparelho, bancosDoAparelho } from '@nuvem/cliente/bancoDoAparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import type { DBSchema } from 'idb'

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

/** As fotos e os documentos que esperam têm cada um o seu banco no aparelho, com tudo nesta gaveta. */
interface ComFila extends DBSchema {
  fila: { key: string; value: unknown }
}

async function temFila(nome: string): Promise<boolean> {
  const banco = new BancoDoAparelho<ComFila>(nome)
  try {
    return await banco.usar(async db => db.objectStoreNames.contains('fila') && (await db.count('fila')) > 0)
  } finally {
    await banco.fechar()
  }
}

/** Quem saiu da conta, ou foi posto fora, deixou neste aparelho o que só ele pode mandar. */
export async function ficouPorEnviar(): Promise<boolean> {
  if (await nuvemAtual().ficouPorEnviar()) return true
  const filas = (await bancosDoAparelho()).filter(nome => nome.startsWith('tarvo-'))
  return (await Promise.all(filas.map(temFila))).includes(true)
}

/** Chama quando muda o que espera neste aparelho. */
export const ouvirEspera = (avisar: () => void): (() => void) => nuvemAtual().aoMudarEspera(avisar)
