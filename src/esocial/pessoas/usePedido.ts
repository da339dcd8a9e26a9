import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDoErroDoEsocial } from '../pedirAoEsocial'

/** Um pedido por vez. A frase que o trabalho devolve, ou a da falha, vira aviso. */
export function usePedido() {
  const avisar = useToast()
  const [ocupado, setOcupado] = useState(false)
  async function pedir(trabalho: () => Promise<string | null>): Promise<void> {
    setOcupado(true)
    try {
      const frase = await trabalho()
      if (frase) avisar(frase)
    } catch (erro) {
      avisar(mensagemDoErroDoEsocial(erro), 'error')
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, pedir }
}
