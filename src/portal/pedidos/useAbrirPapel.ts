import { usePortal } from '../moldura/contexto'
import { usePortalMeu } from '../moldura/usePortalMeu'
import { PEDIDO_DO_PAPEL, pedidoComOPapel } from './papelNoPedido'

/** O que faz a linha de um papel: abre o pedido em que ele já foi, ou um novo, se a empresa os recebe por aqui. */
export function useAbrirPapel() {
  const { ir } = usePortal()
  const { dados } = usePortalMeu('pedidos')
  return (papel: string, lista: keyof typeof PEDIDO_DO_PAPEL): (() => void) | undefined => {
    const enviado = pedidoComOPapel(papel, dados?.lista ?? [])
    if (enviado) return () => ir(`pedidos/${encodeURIComponent(enviado.id)}`)
    if (!dados?.abertos.some(({ tipo }) => tipo === 'duvida')) return undefined
    const { assunto, sobre } = PEDIDO_DO_PAPEL[lista](papel)
    return () => ir(`pedir/duvida?assunto=${assunto}&sobre=${encodeURIComponent(sobre)}`)
  }
}
