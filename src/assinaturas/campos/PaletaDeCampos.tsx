/*
 * Shows one button per field type and offers two ways to use it: a click toggles the type as the
 * current tool, and a drag drops the type at a point on the screen. Pressing a button starts
 * listeners on the window, which follow the pointer wherever it goes until release or cancel. A
 * ref tells the two gestures apart, because the click that follows a release must know whether a
 * drag came before it. The chosen tool belongs to the parent; only the floating label is state
 * here.
 */
import { type PointerEvent, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { juntarClasses } from '@/data/texto/basico'
import { ROTULOS_DOS_CAMPOS } from '../envelope/constantes'
import type { TipoDeCampo } from '../tipos'
import type { CorDaPessoa } from './gestosDoCampo'
import { ICONES_DOS_CAMPOS } from './icones'

interface Props {
  ferramenta: TipoDeCampo | null
  cor: CorDaPessoa
  disabled?: boolean
  aoEscolher: (tipo: TipoDeCampo | null) => void
  /** Em pontos da tela. */
  aoSoltar: (tipo: TipoDeCampo, x: number, y: number) => void
}

/**
 * The buttons appear in the key order of the labels object.
 */
const TIPOS = Object.keys(ROTULOS_DOS_CAMPOS) as TipoDeCampo[]
/**
 * Distance from the press point that still counts as a click: moving 3 by 4 is 5 px and stays a
 * click, 5 by 5 is about 7.1 px and becomes a drag.
 */
const TREMOR_PX = 6

interface Arrasto {
  tipo: TipoDeCampo
  x: number
  y: number
}

export function PaletaDeCampos({ ferramenta, cor, disabled, aoEscolher, aoSoltar }: Props) {
  const [fantasma, setFantasma] = useState<Arrasto | null>(null)
  // Ends the gesture in progress. It starts as a function that does nothing, so it can be called
  // when there is none.
  const encerrar = useRef(() => {})
  // Stays true after the release so the click handler can still read it; only the next press
  // resets it.
  const arrastou = useRef(false)
  // Reads the ref at unmount time, so the window listeners of a drag in progress are removed with
  // the component.
  useEffect(() => () => encerrar.current(), [])

  function comecar(tipo: TipoDeCampo, { button, clientX, clientY }: PointerEvent) {
    if (button !== 0) return
    // A press that arrives while another gesture is open closes it first; otherwise its listeners
    // would stay on the window.
    encerrar.current()
    arrastou.current = false
    // One signal removes all three listeners together.
    const escuta = new AbortController()
    const ouvir = (nome: 'pointermove' | 'pointerup' | 'pointercancel', fazer: (evento: MouseEvent) => void) =>
      window.addEventListener(nome, fazer, { signal: escuta.signal })
    encerrar.current = () => {
      escuta.abort()
      setFantasma(null)
    }
    ouvir('pointermove', evento => {
      const { clientX: x, clientY: y } = evento
      // Never set back to false during the gesture: returning to the starting point is still a
      // drag.
      if (Math.hypot(x - clientX, y - clientY) > TREMOR_PX) arrastou.current = true
      if (arrastou.current) setFantasma({ tipo, x, y })
    })
    ouvir('pointerup', ({ clientX: x, clientY: y }) => {
      // Listeners and floating label go before the parent is told. Ending the gesture leaves
      // arrastou untouched, so the next line can still test it.
      encerrar.current()
      if (arrastou.current) aoSoltar(tipo, x, y)
    })
    // A cancelled gesture drops nothing.
    ouvir('pointercancel', () => encerrar.current())
  }

  return (
    <div className="grid grid-cols-3 gap-1.5 sm:flex sm:flex-wrap">
      {TIPOS.map(tipo => {
        const Icone = ICONES_DOS_CAMPOS[tipo]
        const escolhida = tipo === ferramenta
        return (
          <button
            key={tipo}
            type="button"
            disabled={disabled}
            aria-pressed={escolhida}
            onPointerDown={evento => comecar(tipo, evento)}
            onClick={({ detail }) => {
              // O clique que termina um arrasto não escolhe nada; o do teclado não vem de nenhum.
              if (detail && arrastou.current) return
              // Clicking the tool already chosen clears the choice.
              aoEscolher(escolhida ? null : tipo)
            }}
            className={juntarClasses(
              'alvo inline-flex cursor-grab touch-none items-center justify-center gap-1 rounded-md border px-1 text-[0.8125rem] font-medium select-none',
              'disabled:cursor-not-allowed disabled:opacity-50 sm:gap-1.5 sm:px-2.5 sm:text-sm',
              escolhida
                ? 'border-marca-600 bg-marca-50 text-marca-800'
                : 'border-slate-300 bg-white text-slate-700 enabled:hover:bg-slate-50',
            )}
          >
            <Icone aria-hidden size={16} className="shrink-0" />
            {ROTULOS_DOS_CAMPOS[tipo]}
          </button>
        )
      })}
      {fantasma &&
        createPortal(
          <span
            aria-hidden
            className="camada-aviso pointer-events-none fixed -translate-1/2 rounded-xs border-[1.5px] bg-white/90 px-3 py-1.5 text-xs font-medium shadow-lg"
            style={{ left: fantasma.x, top: fantasma.y, borderColor: cor.borda, color: cor.texto }}
          >
            {ROTULOS_DOS_CAMPOS[fantasma.tipo]}
          </span>,
          document.body,
        )}
    </div>
  )
}
