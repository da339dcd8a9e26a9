import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDoNfse } from './mensagemDoNfse'

/** Um pedido ao servidor por vez; a falha vira aviso, e o que foi digitado fica. */
export function usePedidoFiscal() {
  const avisar = useToast()
  const [ocupado, setOcupado] = useState(false)
  async function pedir(trabalho: () => Promise<void>) {
    setOcupado(true)
    await trabalho().catch(erro => avisar(mensagemDoNfse(erro), 'error'))
    setOcupado(false)
  }
  return { ocupado, pedir, avisar }
}
