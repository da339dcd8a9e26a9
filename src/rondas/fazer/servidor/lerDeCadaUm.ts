/*
 * Reads the records matching a list of ids, in consecutive searches joined into one list.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Transacao } from '@nuvem/servidor/banco'
import { fatiar } from '@/data/empresa/fatiar'

/**
 * With 65 ids there are three searches, of 30, 30 and 5.
 */
const POR_BUSCA = 30

/** Os registros em que o campo é um destes ids. */
export async function lerDeCadaUm<T>(
  t: Transacao,
  colecao: string,
  campo: string,
  ids: readonly string[],
  mais: readonly Filtro[] = [],
): Promise<T[]> {
  const lidos: T[] = []
  for (const daVez of fatiar(ids, POR_BUSCA))
    lidos.push(...(await t.buscar<T>(colecao, { filtros: [[campo, 'in', daVez], ...mais] })))
  return lidos
}
