import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDoErroDoEsocial } from '../pedirAoEsocial'

/** Um pedido por vez, com as palavras do governo no que ele recusa. */
export function usePedido() {
  const { gravando: ocupado, gravar: pedir } = useGravacao({ frase: mensagemDoErroDoEsocial })
  return { ocupado, pedir }
}
