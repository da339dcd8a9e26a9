import { useState } from 'react'
import { type ReacaoAoErro, reacaoAoErro } from '../assinar/reacaoAoErro'
import { ErroDoCertificadoNoAparelho } from './erroDoCertificado'

/** Uma tentativa de cada vez, com o que se diz enquanto corre e quando falha. */
export function usePasso(aoSair: (reacao: ReacaoAoErro) => void) {
  const [ocupado, setOcupado] = useState(false)
  const [mensagem, setMensagem] = useState('')

  async function tentar(fazer: () => Promise<unknown>): Promise<void> {
    setOcupado(true)
    setMensagem('')
    try {
      await fazer()
    } catch (erro) {
      if (erro instanceof ErroDoCertificadoNoAparelho) return setMensagem(erro.message)
      const reacao = reacaoAoErro(erro, navigator.onLine)
      if (reacao.tipo === 'link-morto' || reacao.tipo === 'sessao') aoSair(reacao)
      else setMensagem(reacao.texto)
    } finally {
      setOcupado(false)
    }
  }
  return { ocupado, mensagem, setMensagem, tentar }
}
