/*
 * Runs each button's action under its own key, shows the outcome as a toast and exposes the key
 * last started as `ocupado`.
 */
import { useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** Os botões que mandam uma ação: enquanto ela anda, só o seu fica parado. */
export function useAcoesDaMissao() {
  const notify = useToast()
  const [ocupado, setOcupado] = useState('')

  async function agir<R>(chave: string, fazer: () => Promise<R>, feito = ''): Promise<R | undefined> {
    if (ocupado === chave) return undefined
    setOcupado(chave)
    try {
      const resposta = await fazer()
      if (feito) notify(feito)
      return resposta
    } catch (erro) {
      notify(mensagemDeErro(erro, 'mudar a missão'), 'error')
      return undefined
    } finally {
      // Clears just its own key: if another action started meanwhile, `ocupado` holds that one and
      // must stay.
      setOcupado(atual => (atual === chave ? '' : atual))
    }
  }
  return { agir, ocupado }
}

export type AcoesDaMissao = ReturnType<typeof useAcoesDaMissao>
