/*
 * Builds an event's line from its label, a detail that just points and stops have, and the name.
 */
import type { Escolta, EventoDeEscolta } from '../tipos'
import { ROTULOS_DOS_EVENTOS, rotuloDaParada } from '../vocabulario'

/** O que houve, sem a hora: "Parada · Abastecimento · Ana Lima". */
export function linhaDoEvento(
  { tipo, pontoId, motivo, nome }: Pick<EventoDeEscolta, 'tipo' | 'pontoId' | 'motivo' | 'nome'>,
  { pontos }: Pick<Escolta, 'pontos'>,
): string {
  const detalhe =
    tipo === 'ponto' ? pontos.find(({ id }) => id === pontoId)?.nome : tipo === 'parada' && rotuloDaParada(motivo)
  // Falsy parts drop out, so an unknown point leaves no doubled separator.
  return [ROTULOS_DOS_EVENTOS[tipo] ?? tipo, detalhe, nome].filter(Boolean).join(' · ')
}
