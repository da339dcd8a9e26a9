import { useEffect } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useAuth } from '@/sessao/contexto'
import { enviarFotosPendentes } from './filaDeFotos'

/** As fotos que esperam sobem ao abrir o sistema, ao voltar a ele e quando o servidor torna a responder. */
export function EnvioDeFotos() {
  const temServidor = useTemServidor()
  const { orgId } = useAuth()
  useEffect(() => {
    if (!temServidor || !orgId) return
    const enviar = () => {
      if (document.visibilityState === 'visible') void enviarFotosPendentes()
    }
    enviar()
    document.addEventListener('visibilitychange', enviar)
    return () => document.removeEventListener('visibilitychange', enviar)
  }, [temServidor, orgId])
  return null
}
