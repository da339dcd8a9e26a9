/*
 * Runs an attempt through tentar and sorts its failures: device errors stay as a message on the
 * step, a dead link or session problem leaves through aoSair, and the rest show their text and
 * call aoFalhar.
 */
import { useState } from 'react'
import { reacaoAoErro } from '../assinar/reacaoAoErro'
import { ErroDoCertificadoNoAparelho } from './erroDoCertificado'
import type { PropsDaDigital } from './PassoDigital'

/** Uma tentativa de cada vez, com o que se diz enquanto corre e quando falha. */
export function usePasso({ aoSair, aoFalhar }: Pick<PropsDaDigital, 'aoSair' | 'aoFalhar'>) {
  const [ocupado, setOcupado] = useState(false)
  const [mensagem, setMensagem] = useState('')

  // Resolves even when fazer fails; callers learn of failures through mensagem or the callbacks.
  async function tentar(fazer: () => Promise<unknown>): Promise<void> {
    setOcupado(true)
    setMensagem('')
    try {
      await fazer()
    } catch (erro) {
      // This path shows the error's own message and does not call aoFalhar.
      if (erro instanceof ErroDoCertificadoNoAparelho) return setMensagem(erro.message)
      const reacao = reacaoAoErro(erro, navigator.onLine)
      if (reacao.tipo === 'link-morto' || reacao.tipo === 'sessao') return aoSair(reacao)
      setMensagem(reacao.texto)
      aoFalhar()
    } finally {
      // Runs after the early returns too, so ocupado never stays stuck.
      setOcupado(false)
    }
  }
  return { ocupado, mensagem, setMensagem, tentar }
}
