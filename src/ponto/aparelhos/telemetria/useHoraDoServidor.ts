import { useEffect } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { reconferirRelogio } from './horaDoRelogio'

/** A página pode ter aberto sem rede: o relógio se acerta quando ela volta. */
export function useHoraDoServidor(): void {
  const online = useTemServidor()
  useEffect(() => {
    if (online) void reconferirRelogio()
  }, [online])
}
