import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'

/** Um botão de cada vez. O gesto responde o aviso do que fez, ou nada, se a pessoa desistiu. */
export function useGestoDaCompra() {
  const notificar = useToast()
  const [ocupado, setOcupado] = useState(false)

  async function fazer(seFalhar: string, gesto: () => Promise<string | undefined>) {
    setOcupado(true)
    try {
      const feito = await gesto()
      if (feito) notificar(feito)
    } catch (erro) {
      notificar(`${seFalhar} ${motivoDoErro(erro)}.`, 'error')
    }
    setOcupado(false)
  }

  return { ocupado, fazer }
}
