/*
 * Reads a file of punches, as a sheet if its name ends in .xls, .xlsx or .csv and through lerAfd
 * otherwise. The hash is taken from the raw bytes, not the decoded text.
 */
import { decodificarTexto } from '@/data/arquivos/decodificarTexto'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { sha256Hex } from '@/data/texto/sha256'
import type { LeituraDeBatidas } from '../../afd/leituraDeBatidas'
import { lerAfd } from '../../afd/lerAfd'
import { lerPlanilhaDeBatidas } from './planilhaDeBatidas'

export async function lerArquivoDeBatidas(arquivo: File): Promise<{ lido: LeituraDeBatidas; sha256: string }> {
  const bytes = await arquivo.arrayBuffer()
  const lido = /\.(xlsx?|csv)$/i.test(arquivo.name)
    ? lerPlanilhaDeBatidas((await lerPlanilha(arquivo)).linhas)
    : await lerAfd(decodificarTexto(bytes))
  return { lido, sha256: await sha256Hex(bytes) }
}
