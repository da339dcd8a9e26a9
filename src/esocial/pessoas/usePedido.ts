import { mensagemDoErroDoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { useGravacao } from '@/data/ui/avisos/useGravacao'

/** Um pedido por vez, com as palavras do governo no que ele recusa. */
export function usePedido() {
  const { gravando: ocupado, gravar: pedir } = useGravacao({ frase: mensagemDoErroDoEsocial })
  return { ocupado, pedir }
}
