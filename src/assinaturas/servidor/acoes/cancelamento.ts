/*
 * Ends an envelope that the caller already holds through `naMesa`, and sets the limits of the
 * reason text. No state is checked here, so the caller decides beforehand whether the document may
 * be cancelled.
 */
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { MOTIVO } from '../../envelope/constantes'
import type { DocumentoDaAcao } from '../acao'
import { revogarLinks } from '../links'
import type { DocumentoNaMesa } from '../naMesa'

export const umMotivo = z.string().trim().min(MOTIVO.minimo).max(MOTIVO.maximo)

/** Acaba com o documento, e nenhum link dele volta a abrir. */
export async function cancelarNaMesa(
  meios: Meios,
  ambiente: string,
  { envelope, agora, anotar, t }: DocumentoNaMesa,
  motivo: string,
  autor: DocumentoDaAcao['autor'],
): Promise<void> {
  envelope.canceladoEm = agora
  envelope.motivoDoCancelamento = motivo
  anotar({ tipo: 'cancelado', autor, dados: { motivo } })
  // Revoked under the caller's `t`, one person after another.
  for (const { id } of envelope.signatarios ?? []) await revogarLinks(meios, t, ambiente, envelope.id, id)
}
