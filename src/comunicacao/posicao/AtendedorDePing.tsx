/*
 * Listens to the ping document of one person while mounted and answers through responderPing when
 * a ping is still open.
 */
import { useEffect } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { docDoAmbiente } from '@/data/leituras/referencias'
import { type PessoaNaRua, type PingDeLocalizacao, responderPing } from './posicaoAoVivo'

const ESPERA_DO_GPS_MS = 25_000

/** Não desenha nada: responde à central quando ela pergunta onde a pessoa está. */
export function AtendedorDePing({ uid, nome, role }: PessoaNaRua) {
  // A change of uid, nome or role replaces the listener, so answers never carry the old identity.
  useEffect(
    () =>
      escutar(docDoAmbiente('equipe_pings', uid), {
        next: retrato => {
          const ping = retrato.data<PingDeLocalizacao>()
          // Snapshots whose ping already has atendidoEm are ignored, so marking it as answered
          // does not trigger another reply.
          if (ping && !ping.atendidoEm) void responderPing(uid, nome, role, ESPERA_DO_GPS_MS)
        },
        error: () => {},
      }),
    [uid, nome, role],
  )
  return null
}
