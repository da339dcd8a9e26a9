/*
 * Works out what an envelope's state is at a given moment from its stored fields, and holds the
 * labels and the app link that go with it.
 */
import type { Envelope, Signatario, SituacaoDoEnvelope } from './tipos'

export const ROTULOS_DO_ENVELOPE: Readonly<Record<SituacaoDoEnvelope, string>> = {
  em_curso: 'Em curso',
  selando: 'Finalizando',
  concluido: 'Concluído',
  recusado: 'Recusado',
  cancelado: 'Cancelado',
  expirado: 'Expirado',
}

export const estaNaLixeira = ({ naLixeira }: Envelope): boolean => naLixeira === true

export const assinaPelaEmpresa = ({ usuarioId }: Signatario): boolean => !!usuarioId

export const participantes = ({ signatarios = [] }: Envelope): Signatario[] =>
  signatarios.filter(({ papel }) => papel !== 'observador')

export function situacaoNoMomento(envelope: Envelope, agora: string): SituacaoDoEnvelope {
  const { situacao, canceladoEm, modo = 'assinatura', prazoEm, final } = envelope
  if (canceladoEm || situacao === 'cancelado') return 'cancelado'
  const todos = participantes(envelope)
  // In 'assinatura' mode, also the default, any refusal ends the envelope; in 'ciencia' or
  // 'espelho' only a refusal from someone with a usuarioId does.
  if (todos.some(quem => quem.resposta === 'recusou' && (modo === 'assinatura' || assinaPelaEmpresa(quem))))
    return 'recusado'
  // The length check matters: every() is true on an empty list, which would otherwise read as
  // fully answered.
  if (todos.length && todos.every(({ resposta }) => resposta)) return final ? 'concluido' : 'selando'
  // Compared as text, so both values must share one sortable format.
  return prazoEm && agora > prazoEm ? 'expirado' : 'em_curso'
}

export const linkDoEnvelope = (id: string): string => `/app/assinaturas?doc=${encodeURIComponent(id)}`
