import { useEffect } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { reconferirRelogio } from './horaDoRelogio'

const aoVoltarATela = () => {
  if (document.visibilityState === 'visible') void reconferirRelogio()
}

/** A página pode ter aberto sem rede, e o telefone fica dias com ela aberta: o relógio se acerta quando ela, ou ele, volta. */
export function useHoraDoServidor(): void {
  const online = useTemServidor()
  useEffect(() => {
    if (!online) return
    void reconferirRelogio()
    document.addEventListener('visibilitychange', aoVoltarATela)
    return () => document.removeEventListener('visibilitychange', aoVoltarATela)
  }, [online])
}
