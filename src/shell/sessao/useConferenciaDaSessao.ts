import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useAuth } from '@/sessao/contexto'
import { confirmarSemConferir, podeSeguirJa, vigiarSessaoDoNavegador } from './vigia'

/**
 * Se a página já pode ser mostrada. `ativo` é falso quando o ambiente conserva as sessões; `deUmaPessoaSo`, num aparelho em que
 * ela responde pelas outras mesmo depois de fechada.
 */
export function useConferenciaDaSessao(ativo: boolean, deUmaPessoaSo = false): boolean {
  const { signOut } = useAuth()
  // O aplicativo é de uma pessoa só e fecha a toda hora: sair dele não é largar um navegador aberto.
  const confere = ativo && !ehAplicativoNativo()
  const [passou, setPassou] = useState(() => !confere || podeSeguirJa())
  const dispensada = useRef(false)
  const encerrar = useEffectEvent(() => void signOut())

  useEffect(() => {
    // A empresa deixou de conservar as sessões com esta página em uso.
    if (confere && dispensada.current) confirmarSemConferir()
    dispensada.current = !confere
    // Dispensada aqui, uma sessão largada continua por conferir onde se confere sempre; a que vive segue dando sinal.
    return vigiarSessaoDoNavegador(confere ? () => encerrar() : null, {
      aoSeguir: () => setPassou(true),
      deUmaPessoaSo,
    })
  }, [confere, deUmaPessoaSo])

  return !confere || passou
}
