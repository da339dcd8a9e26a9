import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { mensagemDoNfse } from './mensagemDoNfse'

/** Um pedido ao servidor por vez; a falha vira aviso, e o que foi digitado fica. */
export function usePedidoFiscal() {
  const avisar = useToast()
  const { gravar, gravando } = useGravacao({ frase: mensagemDoNfse })
  const pedir = (trabalho: () => Promise<void>) => gravar(() => trabalho().then(() => ''))
  return { ocupado: gravando, pedir, avisar }
}
