/*
 * Walks the person through the steps one at a time, darkening the screen except for the target and
 * placing a card beside it. Each step scrolls its target into view, measures it and hands the
 * measures to lugarDoCartao; resizing or scrolling measures again. While it is open the app's root
 * is inert and the keyboard is handled here, so the card is drawn in the body, outside that root.
 */
import { useCallback, useEffect, useEffectEvent, useId, useLayoutEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { Botao } from '@/data/ui/pagina/Botao'
import { alvoDoGuia, type PassoDoGuia } from './alvoDoGuia'
import { type Caixa, lugarDoCartao } from './lugarDoCartao'

const FOLGA = 4
/**
 * Stands in for the card's height on the first render, before the card exists to be measured.
 */
const ALTURA_ATE_MEDIR = 160
/** A rolagem até o alvo ainda anda um pouco depois de pedida. */
const MEDIR_DE_NOVO_MS = 250

/**
 * In window coordinates, with 4px to spare on each side: an 80 by 40 target gives an 88 by 48 box.
 * Null if the target has left the screen, and then the whole background is darkened and the card
 * is centred.
 */
function caixaDoAlvo(alvo: string): Caixa | null {
  const elemento = alvoDoGuia(alvo)
  if (!elemento) return null
  const { top, left, width, height } = elemento.getBoundingClientRect()
  return { top: top - FOLGA, left: left - FOLGA, width: width + 2 * FOLGA, height: height + 2 * FOLGA }
}

interface PropsDaJanela {
  passos: readonly PassoDoGuia[]
  aoFechar: () => void
}

export function JanelaDoGuia({ passos, aoFechar }: PropsDaJanela) {
  const id = useId()
  const cartao = useRef<HTMLDivElement>(null)
  const [n, setN] = useState(0)
  const [medida, setMedida] = useState<{ foco: Caixa | null; altura: number }>({ foco: null, altura: ALTURA_ATE_MEDIR })
  // Needs at least one step; GuiaDaTela only mounts this window when its list is not empty.
  const { alvo, titulo, texto } = passos[n]!
  const ultimo = n === passos.length - 1

  const medir = useCallback(
    () => setMedida({ foco: caixaDoAlvo(alvo), altura: cartao.current?.offsetHeight || ALTURA_ATE_MEDIR }),
    [alvo],
  )
  // A layout effect, so the card is measured and moved before the browser paints. The scroll comes
  // before the measuring, which depends on where the target ends up.
  useLayoutEffect(() => {
    alvoDoGuia(alvo)?.scrollIntoView({ block: 'center' })
    medir()
    cartao.current?.focus({ preventScroll: true })
    const relogio = setTimeout(medir, MEDIR_DE_NOVO_MS)
    addEventListener('resize', medir)
    // Scroll events of inner boxes do not bubble; the capture phase is what lets the window hear
    // them.
    addEventListener('scroll', medir, true)
    return () => {
      clearTimeout(relogio)
      removeEventListener('resize', medir)
      removeEventListener('scroll', medir, true)
    }
  }, [alvo, medir])

  // An effect event reads the current step and `aoFechar` on each key, so the listener below can
  // be registered just once.
  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    const { key, shiftKey } = evento
    if (key === 'ArrowRight' && !ultimo) setN(n + 1)
    else if (key === 'ArrowLeft' && n > 0) setN(n - 1)
    else if (key === 'Escape') {
      evento.preventDefault()
      // The listener runs in the window's capture phase, so stopping here keeps Escape from
      // reaching handlers further in, which could close what lies beneath too.
      evento.stopImmediatePropagation()
      aoFechar()
    } else if (key === 'Tab') {
      evento.preventDefault()
      evento.stopImmediatePropagation()
      const botoes = [...(cartao.current?.querySelectorAll<HTMLButtonElement>('button:enabled') ?? [])]
      const atual = botoes.indexOf(document.activeElement as HTMLButtonElement)
      // The focus goes round the card's enabled buttons. With three of them, Tab on the last goes
      // to 0 and Shift+Tab on the first goes to 2. When the card itself has the focus, `atual` is
      // -1: Tab goes to 0 and Shift+Tab to 2.
      const seguinte = shiftKey ? (atual <= 0 ? botoes.length : atual) - 1 : (atual + 1) % botoes.length
      botoes[seguinte]?.focus()
    }
  })
  useEffect(() => {
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    addEventListener('keydown', ouvir, true)
    const raiz = document.getElementById('root')
    raiz?.setAttribute('inert', '')
    return () => {
      removeEventListener('keydown', ouvir, true)
      raiz?.removeAttribute('inert')
    }
  }, [])
  // Depois do efeito de cima: o que está inerte não recebe o foco.
  useFocoDeVolta()

  const { foco, altura } = medida
  return createPortal(
    <div className="camada-alarme fixed inset-0">
      {foco ? (
        <div className="absolute rounded-md shadow-[0_0_0_200vmax_rgb(15_23_42/0.6)]" style={{ ...foco }} />
      ) : (
        <div className="absolute inset-0 bg-veu/60" />
      )}
      <button
        type="button"
        tabIndex={-1}
        aria-label="Fechar o guia"
        onClick={aoFechar}
        className="absolute inset-0 cursor-default"
      />
      <div
        ref={cartao}
        role="dialog"
        aria-modal="true"
        aria-labelledby={id}
        aria-describedby={`${id}-texto`}
        tabIndex={-1}
        className="absolute rounded-xl bg-white p-4 shadow-2xl outline-none"
        style={lugarDoCartao(foco, altura, { largura: innerWidth, altura: innerHeight })}
      >
        <p className="text-xs font-medium text-slate-500 tabular-nums">
          {n + 1} de {passos.length}
        </p>
        <h3 id={id} className="text-base font-semibold text-slate-900">
          {titulo}
        </h3>
        <p id={`${id}-texto`} className="mt-1 text-slate-700">
          {texto}
        </p>
        <div className="mt-3 flex flex-wrap justify-end gap-2">
          <Botao variante="fantasma" onClick={aoFechar}>
            Fechar
          </Botao>
          {n > 0 && (
            <Botao variante="secundario" onClick={() => setN(n - 1)}>
              Voltar
            </Botao>
          )}
          {ultimo ? <Botao onClick={aoFechar}>Entendi</Botao> : <Botao onClick={() => setN(n + 1)}>Próximo</Botao>}
        </div>
      </div>
    </div>,
    document.body,
  )
}
