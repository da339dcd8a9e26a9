import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** Uma gravação de cada vez, com a frase dela, ou a do erro, num aviso. `gravar` diz se deu certo. */
export function useGravacao() {
  const notify = useToast()
  const [gravando, setGravando] = useState(false)
  async function gravar(fazer: () => Promise<string | null>, oQueSeFazia?: string): Promise<boolean> {
    if (gravando) return false
    setGravando(true)
    try {
      const feito = await fazer()
      if (feito) notify(feito)
      return feito !== null
    } catch (erro) {
      notify(mensagemDeErro(erro, oQueSeFazia), 'error')
      return false
    } finally {
      setGravando(false)
    }
  }
  return { gravar, gravando }
}
