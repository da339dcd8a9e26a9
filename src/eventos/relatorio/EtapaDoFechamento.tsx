/*
 * Draws one numbered, collapsible step of the closing form, and a yes/no question to use inside
 * such steps. The header button shows whether the step is done and toggles the body, while the
 * parent decides feito, aviso and travada. The body is created on the first opening and afterwards
 * only hidden.
 */
import { ChevronDown, Circle, CircleCheck } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { Segmentos } from '@/data/ui/listas/Segmentos'

interface Props {
  numero: number
  titulo: string
  feito: boolean
  /**
   * Appears in the header only while feito is false.
   */
  aviso: string
  /** Lê-se, e não se muda. */
  travada: boolean
  /**
   * Sits inside a fieldset, so travada disables the native form controls in it without each child
   * having to know.
   */
  children: ReactNode
}

/** Fechada, cada etapa é uma linha: a noite inteira cabe numa tela de celular. */
export function EtapaDoFechamento({ numero, titulo, feito, aviso, travada, children }: Props) {
  const [aberta, setAberta] = useState(false)
  /** Recolhida, ela guarda o texto que ficou pela metade. */
  const [jaAberta, setJaAberta] = useState(false)
  // Ties the button's aria-controls to its own fieldset, since several steps share the page.
  const id = useId()
  return (
    <section className="cartao p-0">
      <h3>
        <button
          type="button"
          aria-expanded={aberta}
          aria-controls={id}
          onClick={() => {
            setAberta(!aberta)
            // Goes to true and never back, so closing the step hides the children without
            // unmounting them.
            setJaAberta(true)
          }}
          className="alvo flex w-full items-center gap-2 px-4 py-3 text-left text-sm"
        >
          {feito ? (
            <CircleCheck aria-label="feito" size={18} className="shrink-0 text-emerald-600" />
          ) : (
            <Circle aria-hidden size={18} className="shrink-0 text-slate-400" />
          )}
          <span className="font-semibold text-slate-900">
            {numero}. {titulo}
          </span>
          <span className="min-w-0 flex-1 text-right text-xs text-amber-800">{!feito && aviso}</span>
          <ChevronDown
            aria-hidden
            size={16}
            className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberta && 'rotate-180')}
          />
        </button>
      </h3>
      {jaAberta && (
        <fieldset
          id={id}
          hidden={!aberta}
          disabled={travada}
          className="flex min-w-0 flex-col gap-4 border-t border-slate-200 p-4"
        >
          {children}
        </fieldset>
      )}
    </section>
  )
}

const SIM_OU_NAO = { sim: 'Sim', nao: 'Não' }

interface PropsDaPergunta {
  pergunta: string
  /**
   * Null means unanswered and selects neither option; false is a real answer and selects "Não".
   */
  resposta: boolean | null
  aoResponder: (resposta: boolean) => void
}

export const PerguntaSimOuNao = ({ pergunta, resposta, aoResponder }: PropsDaPergunta) => (
  <div className="flex flex-wrap items-center justify-between gap-2">
    <span className="text-sm font-medium text-slate-700">{pergunta}</span>
    <Segmentos
      rotulo={pergunta}
      opcoes={SIM_OU_NAO}
      valor={resposta === null ? '' : resposta ? 'sim' : 'nao'}
      aoMudar={valor => aoResponder(valor === 'sim')}
    />
  </div>
)
