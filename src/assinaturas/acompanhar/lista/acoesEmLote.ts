/*
 * Splits a list of documents into those a batch action applies to and those it skips, each with
 * its reason. One table holds the test for each action, and `alvosDaAcaoEmLote` runs the chosen
 * test over the list. `comoPulado` is exported so that documents which fail later can be reported
 * in the same form.
 */
import { tituloDo } from '../../envelope/situacao'
import type { Envelope } from '../../tipos'
import { podeLembrar } from './filtrarEnvelopes'

export type AcaoEmLote = 'lembrar' | 'arquivar' | 'restaurar'

/** Um documento em que não se mexeu, e por quê. */
export interface Pulado {
  id: string
  titulo: string
  motivo: string
}

/**
 * Each test gives the reason to skip, or false when the document qualifies, which is what `&&`
 * yields: with `arquivadoEm` set, 'arquivar' returns its sentence. The `Record` makes a new action
 * without a test a type error.
 */
const MOTIVO_DE_PULAR: Readonly<Record<AcaoEmLote, (envelope: Envelope, agora: string) => string | false>> = {
  lembrar: (envelope, agora) => !podeLembrar(envelope, agora) && 'não está em curso ou ninguém falta responder',
  arquivar: ({ arquivadoEm }) => !!arquivadoEm && 'já está arquivado',
  restaurar: ({ arquivadoEm }) => !arquivadoEm && 'não está arquivado',
}

export const comoPulado = (envelope: Envelope, motivo: string): Pulado => ({
  id: envelope.id,
  titulo: tituloDo(envelope),
  motivo,
})

export function alvosDaAcaoEmLote(
  acao: AcaoEmLote,
  envelopes: readonly Envelope[],
  agoraMs: number,
): { alvos: Envelope[]; pulados: Pulado[] } {
  // One instant for the whole list, so no two documents are judged by different clocks.
  const agora = new Date(agoraMs).toISOString()
  const alvos: Envelope[] = []
  const pulados: Pulado[] = []
  for (const envelope of envelopes) {
    // Each document lands in exactly one of the two lists, and both keep the order received.
    const motivo = MOTIVO_DE_PULAR[acao](envelope, agora)
    if (motivo) pulados.push(comoPulado(envelope, motivo))
    else alvos.push(envelope)
  }
  return { alvos, pulados }
}
