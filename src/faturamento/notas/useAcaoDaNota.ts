import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDoNfse } from '../fiscal/mensagemDoNfse'

/** Roda uma ação, conta o desfecho e responde se deu certo. */
export function useAcaoDaNota() {
  const [ocupado, setOcupado] = useState(false)
  const notificar = useToast()
  async function rodar(acao: () => Promise<{ texto: string }> | Promise<void>): Promise<boolean> {
    setOcupado(true)
    try {
      const resposta = await acao()
      if (resposta) notificar(resposta.texto)
      return true
    } catch (erro) {
      notificar(mensagemDoNfse(erro), 'error')
      return false
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, rodar }
}
