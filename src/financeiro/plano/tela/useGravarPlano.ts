import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { gravarPlano, type MudancaNoPlano } from '../gravarPlano'

export function useGravarPlano() {
  const notify = useToast()
  const [salvando, setSalvando] = useState(false)

  /** Responde se gravou. */
  async function gravar(...mudancas: MudancaNoPlano[]): Promise<boolean> {
    setSalvando(true)
    try {
      await gravarPlano(mudancas)
      notify('Plano de contas gravado — vale em todas as telas na hora.', 'success')
      return true
    } catch (erro) {
      notify((erro as Error).message || 'Não consegui gravar o plano.', 'error')
      return false
    } finally {
      setSalvando(false)
    }
  }

  return { gravar, salvando }
}
