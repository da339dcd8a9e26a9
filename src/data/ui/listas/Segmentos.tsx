import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { juntarClasses } from '../../texto/basico'

export interface Segmento<V extends string> {
  valor: V
  rotulo: ReactNode
  titulo?: string
}

interface PropsDosSegmentos<V extends string> {
  valor: V
  opcoes: readonly Segmento<V>[]
  onChange: (valor: V) => void
  rotulo?: string
}

const FOLGA = 8
const PASSO: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 }

export function Segmentos<V extends string>({ valor, opcoes, onChange, rotulo }: PropsDosSegmentos<V>) {
  const fila = useRef<HTMLDivElement>(null)
  const escolhido = opcoes.findIndex(opcao => opcao.valor === valor)

  useLayoutEffect(() => {
    const caixa = fila.current
    const botao = caixa?.querySelector<HTMLElement>(`[data-segmento="${CSS.escape(valor)}"]`)
    if (!caixa || !botao || caixa.scrollWidth <= caixa.clientWidth) return
    const comeco = botao.offsetLeft
    const fim = botao.offsetLeft + botao.offsetWidth
    if (comeco < caixa.scrollLeft || fim > caixa.scrollLeft + caixa.clientWidth) caixa.scrollLeft = comeco - FOLGA
  }, [valor])

  function aoTeclar(evento: KeyboardEvent<HTMLDivElement>) {
    const passo = PASSO[evento.key]
    if (!passo || opcoes.length === 0) return
    evento.preventDefault()
    // A partir do foco, e não do valor: quem aperta a seta duas vezes seguidas não espera a tela mudar.
    const segmentos = [...evento.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')]
    const atual = segmentos.findIndex(segmento => segmento.matches(':focus'))
    const lugar = (Math.max(0, atual) + passo + opcoes.length) % opcoes.length
    segmentos[lugar]?.focus({ preventScroll: true })
    onChange(opcoes[lugar]!.valor)
  }

  return (
    <div
      ref={fila}
      role="radiogroup"
      aria-label={rotulo}
      onKeyDown={aoTeclar}
      className="relative flex w-fit max-w-full gap-0.5 overflow-x-auto rounded-lg bg-slate-200/70 p-0.5 [scrollbar-width:none]"
    >
      {opcoes.map((opcao, lugar) => (
        // biome-ignore lint/a11y/useSemanticElements: um botão guarda a dica, o foco e a altura dos outros botões.
        <button
          key={opcao.valor}
          type="button"
          role="radio"
          aria-checked={opcao.valor === valor}
          tabIndex={lugar === Math.max(0, escolhido) ? 0 : -1}
          title={opcao.titulo}
          data-segmento={opcao.valor}
          onClick={() => onChange(opcao.valor)}
          className={juntarClasses(
            'min-h-8 shrink-0 rounded-md px-3 text-sm font-medium whitespace-nowrap transition-colors -outline-offset-2 max-sm:min-h-10 pointer-coarse:min-h-10',
            opcao.valor === valor ? 'bg-white text-slate-900 shadow-xs' : 'text-slate-600 hover:text-slate-900',
          )}
        >
          {opcao.rotulo}
        </button>
      ))}
    </div>
  )
}
