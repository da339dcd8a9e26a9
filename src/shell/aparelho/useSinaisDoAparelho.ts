import { useEffect, useEffectEvent } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { type Aparelho, marcarFimDaSessao, pulsoDoAparelho, registrarAparelho } from './aparelho'
import { idDoAparelhoLocal } from './vinculo'

const PULSO_MS = 4 * 60_000

/** Apresenta este aparelho à central e ouve o que ela manda nele. */
export function useSinaisDoAparelho(): { bloqueado: boolean; atualizar: boolean } {
  const { profile, orgId } = useAuth()
  const quem = profile && `${orgId}/${profile.uid}/${profile.role}`
  const registrar = useEffectEvent(() => void (profile && registrarAparelho(profile)))

  useEffect(() => {
    if (!quem) return
    registrar()
    const relogio = setInterval(pulsoDoAparelho, PULSO_MS)
    const aoEsconder = (evento: PageTransitionEvent) => {
      if (!evento.persisted) void marcarFimDaSessao('fechou')
    }
    window.addEventListener('pagehide', aoEsconder)
    return () => {
      clearInterval(relogio)
      window.removeEventListener('pagehide', aoEsconder)
    }
  }, [quem])

  const { data } = useDoc<Aparelho>('aparelhos', profile && idDoAparelhoLocal())
  return { bloqueado: data?.bloqueado === true, atualizar: data?.atualizar === true }
}
