import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Gravados } from './tipos'

/** Um lançamento levado ao servidor: responde se gravou, e diz à pessoa o que houve. */
export function useGravacao() {
  const notify = useToast()
  const [gravando, setGravando] = useState(false)

  async function gravar(pedir: () => Promise<Gravados>, sucesso: string): Promise<boolean> {
    setGravando(true)
    const recusa = await pedir().then(
      ({ recusas }) => recusas[0]?.erro,
      erro => `Não gravou: ${mensagemDeErro(erro)}`,
    )
    setGravando(false)
    notify(recusa ?? sucesso, recusa ? 'error' : 'success')
    return !recusa
  }
  return { gravando, gravar }
}
