import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { useEffect, useEffectEvent, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { sessaoConfirmada, vigiarSessaoDoNavegador } from './vigia'

/** Se a página já pode ser mostrada. `ativo` é falso quando o ambiente conserva as sessões. */
export function useConferenciaDaSessao(ativo: boolean): boolean {
  const { signOut } = useAuth()
  // O aplicativo é de uma pessoa só e fecha a toda hora: sair dele não é largar um navegador aberto.
  const confere = ativo && !ehAplicativoNativo()
  const [passou, setPassou] = useState(sessaoConfirmada)
  const encerrar = useEffectEvent(() => void signOut())

  useEffect(() => {
    if (!confere) return
    return vigiarSessaoDoNavegador(() => encerrar(), { aoSeguir: () => setPassou(true) })
  }, [confere])

  return !confere || passou
}
