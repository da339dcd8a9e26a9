import { useEffect, useEffectEvent, useState } from 'react'
import { useAuth } from '../inicio/contexto'
import { sessaoConfirmada, vigiarSessaoDoNavegador } from './vigia'

/** Se a página já pode ser mostrada. `ativo` é falso quando o ambiente conserva as sessões. */
export function useConferenciaDaSessao(ativo: boolean): boolean {
  const { signOut } = useAuth()
  const [passou, setPassou] = useState(sessaoConfirmada)
  const encerrar = useEffectEvent(() => void signOut())

  useEffect(() => {
    if (!ativo) return
    return vigiarSessaoDoNavegador(() => encerrar(), { aoSeguir: () => setPassou(true) })
  }, [ativo])

  return !ativo || passou
}
