/*
 * Keeps the edits of one section of the billing settings and saves them. Typed fields are held
 * apart from the stored ones and laid over them, so an untouched field follows changes made
 * elsewhere.
 */
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { classeDoErro } from '@/sessao/erros/classes'
import { mensagemDeErro } from '@/sessao/erros/frases'

const GRAVADO = {
  alcada: 'Alçada do faturamento gravada.',
  auditoria: 'Limiares da auditoria gravados — valem na próxima prévia.',
}

const SEM_DIREITO = {
  alcada: 'O servidor recusou: só o Admin muda a alçada.',
  auditoria: 'O servidor recusou: os limiares são de quem edita o faturamento.',
}

/** O que não foi digitado acompanha o que está gravado. */
export function useSecaoDoControle<Secao extends object>(chave: keyof typeof GRAVADO, gravada: Secao) {
  const { gravar, gravando } = useGravacao({
    frase: erro => (classeDoErro(erro) === 'permission-denied' ? SEM_DIREITO[chave] : mensagemDeErro(erro, 'gravar')),
  })
  const [digitado, setDigitado] = useState<Partial<Secao>>({})
  const valores: Secao = { ...gravada, ...digitado }

  const salvarSecaoDoControle = () =>
    gravar(async () => {
      // Sends the section before and after the edit. The typed fields are cleared after the write
      // succeeds; if it fails, the error leaves this function first and the typing is kept.
      await gravarEdicao('config', 'faturamento', { [chave]: gravada }, { [chave]: valores }, { criar: true })
      setDigitado({})
      return GRAVADO[chave]
    })

  return {
    valores,
    // Builds on the previous state, so two changes made before a render are both kept.
    mudar: (campos: Partial<Secao>) => setDigitado(antes => ({ ...antes, ...campos })),
    podeSalvar: !gravando && Object.keys(digitado).length > 0,
    salvarSecaoDoControle,
  }
}
