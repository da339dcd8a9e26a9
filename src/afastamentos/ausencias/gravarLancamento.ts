/*
 * Uploads the receipt of an absence and writes its days as a single batch.
 */
import { enviarComEndereco, nomeComCarimbo, pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { AUSENCIAS } from '@/data/gravacao/ausencias'
import { gravarEmLote } from '@/data/gravacao/lote'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'

/**
 * The address comes back only once the upload has finished; if it fails the promise rejects, and
 * the caller has no url to store.
 */
export async function enviarComprovante(funcionarioId: string, arquivo: File): Promise<string> {
  const caminho = pastaDoAmbiente('atestados', funcionarioId, nomeComCarimbo(arquivo.name, 'comprovante'))
  return (await enviarComEndereco(caminho, arquivo, arquivo.type, 'do comprovante')).url
}

/** Entram todos ou nenhum. */
export const gravarDias = (dias: readonly Ausencia[]): Promise<void> =>
  gravarEmLote(dias.map(({ id, ...data }) => ({ name: AUSENCIAS, id, data, criar: true })))
