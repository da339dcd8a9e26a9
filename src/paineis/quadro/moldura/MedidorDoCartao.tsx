import type { ComponentProps } from 'react'
import { MedidorPercentual } from '@/data/ui/graficos/MedidorPercentual'
import { usePainel } from '../chao/usePainel'

/** Menor, o que se escreve dentro do arco já não se lia. */
const NA_TELA_PX = 144

/** O medidor num cartão: na tela deixa ver os que vêm depois, e na televisão cresce com a célula. */
export function MedidorDoCartao(props: Omit<ComponentProps<typeof MedidorPercentual>, 'estilo' | 'tamanho'>) {
  const { modo, estilo } = usePainel()
  return <MedidorPercentual {...props} estilo={estilo} tamanho={modo === 'tela' ? NA_TELA_PX : undefined} />
}
