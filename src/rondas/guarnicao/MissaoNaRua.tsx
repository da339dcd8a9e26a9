import { manterTelaAcesa } from '@nuvem/cliente/aparelho'
import { useEffect } from 'react'
import { useCompartilharPosicao } from '@/comunicacao/posicao/useCompartilharPosicao'
import type { NaEstrada } from './naEstrada'
import { PedidoDeProvaDeVida } from './PedidoDeProvaDeVida'
import { useEventosDaEscolta } from './useMinhasEscoltas'

/** O que uma missão na rua pede do telefone, esteja ela aberta ou na lista, ao lado da de amanhã. */
export function MissaoNaRua({ missao, autor }: NaEstrada) {
  const { eventos, lendo } = useEventosDaEscolta(missao.id)
  useCompartilharPosicao(true)
  useEffect(() => manterTelaAcesa(), [])
  // Sem eles, perguntaria de novo a quem já respondeu.
  return lendo ? null : <PedidoDeProvaDeVida missao={missao} autor={autor} eventos={eventos} />
}
