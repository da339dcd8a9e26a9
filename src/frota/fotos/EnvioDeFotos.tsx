import { useEffect } from 'react'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { useAuth } from '@/sessao/contexto'
import { enviarFotosPendentes } from './filaDeFotos'

/** As fotos tiradas sem sinal sobem ao abrir o sistema e quando o servidor volta a responder. */
export function EnvioDeFotos() {
  const temServidor = useTemServidor()
  const { orgId } = useAuth()
  useEffect(() => {
    if (temServidor && orgId) void enviarFotosPendentes()
  }, [temServidor, orgId])
  return null
}
