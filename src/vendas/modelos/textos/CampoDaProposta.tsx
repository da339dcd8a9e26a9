import { type SyntheticEvent, useRef } from 'react'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPOS_DE_SUBSTITUICAO } from '../../propostas/campos'

type CampoDeEscrever = HTMLInputElement | HTMLTextAreaElement

const OPCOES = Object.fromEntries(CAMPOS_DE_SUBSTITUICAO.map(({ chave, rotulo }) => [chave, rotulo]))

/** Lembra onde se escrevia, para pôr ali o que a pessoa escolhe fora do campo. */
export function useCampoEmFoco() {
  const campo = useRef<CampoDeEscrever | null>(null)
  return {
    foco: ({ currentTarget }: SyntheticEvent<CampoDeEscrever>) => {
      campo.current = currentTarget
    },
    /** Falso, se nenhum campo da tela estava em uso. */
    escrever(texto: string): boolean {
      const alvo = campo.current
      if (!alvo?.isConnected) return false
      alvo.setRangeText(texto, alvo.selectionStart ?? alvo.value.length, alvo.selectionEnd ?? alvo.value.length, 'end')
      // Como se a pessoa o tivesse digitado: é assim que a tela fica sabendo.
      alvo.dispatchEvent(new Event('input', { bubbles: true }))
      alvo.focus()
      return true
    },
  }
}

interface Props {
  /** Recebe o campo já escrito como os textos o citam. */
  aoEscolher: (citado: string) => void
}

/** Os dados da proposta que um texto pode citar. */
export const CampoDaProposta = ({ aoEscolher }: Props) => (
  <Selecao
    aria-label="Pôr um dado da proposta no texto"
    value=""
    vazio="Pôr um dado da proposta…"
    opcoes={OPCOES}
    aoEscolher={chave => chave && aoEscolher(`{{${chave}}}`)}
  />
)
