import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { classeDoErro } from '@/sessao/erros/classes'

const GRAVADO = {
  alcada: 'Alçada do faturamento gravada.',
  auditoria: 'Limiares da auditoria gravados — valem na próxima prévia.',
}

/** O que não foi digitado acompanha o que está gravado. */
export function useSecaoDoControle<Secao extends object>(chave: keyof typeof GRAVADO, gravada: Secao) {
  const notificar = useToast()
  const [digitado, setDigitado] = useState<Partial<Secao>>({})
  const [ocupado, setOcupado] = useState(false)
  const valores: Secao = { ...gravada, ...digitado }

  async function salvarSecaoDoControle() {
    setOcupado(true)
    try {
      await gravarEdicao('config', 'faturamento', { [chave]: gravada }, { [chave]: valores }, { criar: true })
      setDigitado({})
      notificar(GRAVADO[chave])
    } catch (erro) {
      const semDireito = classeDoErro(erro) === 'permission-denied'
      notificar(
        semDireito
          ? 'O servidor recusou: só o Admin muda a alçada.'
          : (erro as Error)?.message || 'Não consegui gravar.',
        'error',
      )
    } finally {
      setOcupado(false)
    }
  }

  return {
    valores,
    mudar: (campos: Partial<Secao>) => setDigitado(antes => ({ ...antes, ...campos })),
    podeSalvar: !ocupado && Object.keys(digitado).length > 0,
    salvarSecaoDoControle,
  }
}
