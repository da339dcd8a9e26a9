import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from 'react'
import { estiloDaAba, FILA_DE_ABAS } from '../pagina/estiloDasAbas'
import { listaDasOpcoes, type Opcoes } from './opcoes'

interface PropsDosSegmentos<V extends string> {
  /** Vazio enquanto não se escolhe. */
  valor: V | ''
  opcoes: Opcoes<V, ReactNode>
  aoMudar: (valor: V) => void
  rotulo?: string
}

const FOLGA = 8
const seguinte = (lugar: number, quantos: number) => (lugar + 1) % quantos
const anterior = (lugar: number, quantos: number) => (lugar - 1 + quantos) % quantos
const DESTINO: Record<string, (lugar: number, quantos: number) => number> = {
  ArrowRight: seguinte,
  ArrowDown: seguinte,
  ArrowLeft: anterior,
  ArrowUp: anterior,
  Home: () => 0,
  End: (_, quantos) => quantos - 1,
}

export function Segmentos<V extends string>({ valor, opcoes: oferecidas, aoMudar, rotulo }: PropsDosSegmentos<V>) {
  const fila = useRef<HTMLDivElement>(null)
  const opcoes = listaDasOpcoes(oferecidas)
  const escolhido = opcoes.findIndex(({ id }) => id === valor)
  const pedido = useRef(escolhido)

  useLayoutEffect(() => {
    pedido.current = escolhido
    const caixa = fila.current
    const botao = caixa?.querySelector<HTMLElement>(`[data-segmento="${CSS.escape(valor)}"]`)
    if (!caixa || !botao) return
    // Só agora ela está escolhida, e é assim que se ouve. Quem entretanto saiu das abas fica onde está.
    if (caixa.contains(document.activeElement)) botao.focus({ preventScroll: true })
    if (caixa.scrollWidth <= caixa.clientWidth) return
    const comeco = botao.offsetLeft
    const fim = botao.offsetLeft + botao.offsetWidth
    if (comeco < caixa.scrollLeft || fim > caixa.scrollLeft + caixa.clientWidth) caixa.scrollLeft = comeco - FOLGA
  }, [valor, escolhido])

  function aoTeclar(evento: KeyboardEvent<HTMLDivElement>) {
    const destino = DESTINO[evento.key]
    if (!destino || opcoes.length === 0) return
    evento.preventDefault()
    // A partir do que já se pediu, e não do valor: quem aperta a seta duas vezes seguidas não espera a tela mudar.
    pedido.current = destino(Math.max(0, pedido.current), opcoes.length)
    aoMudar(opcoes[pedido.current]!.id)
  }

  return (
    <div
      ref={fila}
      tabIndex={-1}
      role="radiogroup"
      aria-label={rotulo}
      // Volta de uma pergunta a que se respondeu que não: a que se pediu não chegou a ser escolhida.
      onFocus={() => {
        pedido.current = escolhido
      }}
      onKeyDown={aoTeclar}
      className={FILA_DE_ABAS}
    >
      {opcoes.map(({ id, nome, titulo }, lugar) => (
        // biome-ignore lint/a11y/useSemanticElements: um botão guarda a dica, o foco e a altura dos outros botões.
        <button
          key={id}
          type="button"
          role="radio"
          aria-checked={id === valor}
          tabIndex={lugar === Math.max(0, escolhido) ? 0 : -1}
          title={titulo}
          data-segmento={id}
          onClick={() => aoMudar(id)}
          className={estiloDaAba(id === valor)}
        >
          {nome}
        </button>
      ))}
    </div>
  )
}
