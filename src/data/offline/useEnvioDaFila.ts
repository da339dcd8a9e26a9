import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '@/sessao/contexto'
import { useTemServidor } from './useTemServidor'

/** Manda o que espera neste aparelho ao abrir o sistema, ao voltar a ele e quando o servidor torna a responder. */
export function useEnvioDaFila(enviar: () => void): void {
  const temServidor = useTemServidor()
  const { orgId } = useAuth()
  const enviarAVista = useEffectEvent(() => {
    if (document.visibilityState === 'visible') enviar()
  })
  useEffect(() => {
    if (!temServidor || !orgId) return
    enviarAVista()
    const aoVoltar = () => enviarAVista()
    document.addEventListener('visibilitychange', aoVoltar)
    return () => document.removeEventListener('visibilitychange', aoVoltar)
  }, [temServidor, orgId])
}
