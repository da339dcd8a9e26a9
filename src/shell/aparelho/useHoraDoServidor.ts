import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useEffect, useState } from 'react'
import { SEGUIR_A_HORA_MS } from '@/data/offline/horaPerdida'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { acertarOQueEspera, perdeuAHora, reconferirRelogio, seguirRelogio } from './horaDoRelogio'

const aoVoltarATela = () => {
  if (document.visibilityState === 'visible') void reconferirRelogio()
}

/**
 * A página pode ter aberto sem rede, e o telefone fica dias com ela aberta: o relógio se acerta quando ela, ou ele, volta. Responde
 * se o aparelho perdeu a hora, e não tem a quem a perguntar.
 */
export function useHoraDoServidor(): boolean {
  const online = useTemServidor()
  const [perdida, setPerdida] = useState(perdeuAHora)
  useEffect(() => {
    nuvemAtual().acertarOQueEspera = acertarOQueEspera
    const seguir = () => {
      seguirRelogio()
      setPerdida(perdeuAHora())
    }
    const relogio = setInterval(seguir, SEGUIR_A_HORA_MS)
    document.addEventListener('visibilitychange', seguir)
    return () => {
      clearInterval(relogio)
      document.removeEventListener('visibilitychange', seguir)
    }
  }, [])
  useEffect(() => {
    if (!online) return
    void reconferirRelogio()
    document.addEventListener('visibilitychange', aoVoltarATela)
    return () => document.removeEventListener('visibilitychange', aoVoltarATela)
  }, [online])
  return perdida && !online && perdeuAHora()
}
