import { noServidor } from '@nuvem/cliente/funcoes'
import { useState } from 'react'
import { temServidor } from '@/data/offline/useTemServidor'
import { useToast } from '@/data/ui/avisos/toasts'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'

// O servidor refaz a conta de todos antes de responder.
const prazoMs = 5 * 60_000

export const fecharFolha = noServidor<typeof import('./servidor/fecharFolha.funcao')>('fecharFolha', { prazoMs })

export const mudarFechamento = noServidor<typeof import('./servidor/mudarFechamento.funcao')>('mudarFechamento', {
  prazoMs,
})

/** Um pedido de cada vez, com a frase dele, ou a da recusa, num aviso. Sem rede nada fica na fila. */
export function usePedidoDoFechamento() {
  const avisar = useToast()
  const [ocupado, setOcupado] = useState(false)
  async function pedir(oQueSeFaz: string, fazer: () => Promise<string | null>, semPermissao?: string): Promise<void> {
    if (!temServidor()) return avisar(`É preciso estar conectado para ${oQueSeFaz}. Nada foi gravado.`, 'error')
    setOcupado(true)
    try {
      const feito = await fazer()
      if (feito) avisar(feito)
    } catch (erro) {
      const proprias: Record<string, string | undefined> = {
        'failed-precondition': (erro as Error).message,
        'permission-denied': semPermissao,
      }
      avisar(proprias[classeDoErro(erro)] ?? mensagemDeErro(erro, oQueSeFaz), 'error')
    } finally {
      setOcupado(false)
    }
  }
  return { pedir, ocupado, recusar: (frase: string) => avisar(frase, 'error') }
}
