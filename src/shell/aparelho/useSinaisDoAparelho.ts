import { useEffect, useEffectEvent } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { type AlertaDeBateria, marcarFechamento, pulsoDoAparelho, registrarAparelho } from './aparelho'
import { type LeituraDoAparelho, vigiarBateria } from './bateria'
import { idDoAparelhoLocal } from './vinculo'

const PULSO_MS = 4 * 60_000

export interface SinaisDoAparelho {
  bloqueado: boolean
  atualizar: boolean
  alertaDeBateria: AlertaDeBateria | null
}

/** O sinal de vida leva a última carga lida, e sai antes da hora quando ela muda. Devolve como parar. */
function pulsar(registrado: Promise<unknown>): () => void {
  let parou = false
  let ultima: LeituraDoAparelho | undefined
  const pulso = () => void registrado.then(() => (parou ? undefined : pulsoDoAparelho(ultima)))
  const relogio = setInterval(pulso, PULSO_MS)
  const soltarBateria = vigiarBateria(leitura => {
    if (leitura.nivel === ultima?.nivel && leitura.carregando === ultima.carregando) return
    ultima = leitura
    pulso()
  })
  return () => {
    parou = true
    clearInterval(relogio)
    soltarBateria()
  }
}

/** Apresenta este aparelho à central e ouve o que ela manda nele. */
export function useSinaisDoAparelho(): SinaisDoAparelho {
  const { profile, orgId } = useAuth()
  const quem = profile && `${orgId}/${profile.uid}/${profile.role}`
  const registrar = useEffectEvent(async () => profile && registrarAparelho(profile))

  useEffect(() => {
    if (!quem) return
    const pararPulso = pulsar(registrar())
    const aoEsconder = (evento: PageTransitionEvent) => {
      if (!evento.persisted) void marcarFechamento()
    }
    window.addEventListener('pagehide', aoEsconder)
    return () => {
      pararPulso()
      window.removeEventListener('pagehide', aoEsconder)
    }
  }, [quem])

  const { data } = useDoc('aparelhos', profile && idDoAparelhoLocal())
  const fechadoEm = data?.sessaoEncerradaPor === 'fechou' ? data.sessaoEncerradaEm : null
  useEffect(() => {
    // Foi outra aba que se fechou: este navegador continua aberto.
    if (fechadoEm) void pulsoDoAparelho()
  }, [fechadoEm])

  return {
    bloqueado: data?.bloqueado === true,
    atualizar: data?.atualizar === true,
    alertaDeBateria: (!data?.carregando && data?.alertaDeBateria) || null,
  }
}
