/*
 * Shows one band of the paper and turns pointer and key events into selections and element lists
 * handed to the callbacks. A press goes through `apertar`, the moves that follow through
 * `arrastar`, and the release ends in `soltarLaco` or in `aoMudar`. Between press and release the
 * gesture lives in `emCurso`, drawn over the stored design, which stays untouched until the
 * callback runs. Screen pixels are divided by `zoom` on the way in and multiplied by it on the way
 * out, so the gesture functions work in tenths of a millimetre.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import { type DesenhoDoLayout, type ElementoDoLayout, LARGURA_DA_FAIXA } from '@/data/papel/desenho'
import { type DadosDaFaixa, layoutDesenhado } from '@/data/papel/faixas'
import { juntarClasses } from '@/data/texto/basico'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { SETAS } from '@/data/ui/setas'
import type { Alca, GuiaDeEncaixe } from '../../editor/geometria'
import { type Arrasto, apertar, arrastar, caixaDoLaco, type Ponteiro, soltarLaco } from './arrasto'
import { FaixaDesenhada, type QualFaixa, zoomNaLargura } from './FaixaDesenhada'

/**
 * The classes put the top-left corner of a handle on a corner or mid-side of the outline, and
 * `-translate-1/2` in the markup then centres it on that point. That is why the right side is
 * `left-full` and not `right-0`.
 */
const ALCAS: readonly [alca: Alca, lugar: string, cursor: string][] = [
  ['nw', 'top-0 left-0', 'cursor-nwse-resize'],
  ['n', 'top-0 left-1/2', 'cursor-ns-resize'],
  ['ne', 'top-0 left-full', 'cursor-nesw-resize'],
  ['e', 'top-1/2 left-full', 'cursor-ew-resize'],
  ['se', 'top-full left-full', 'cursor-nwse-resize'],
  ['s', 'top-full left-1/2', 'cursor-ns-resize'],
  ['sw', 'top-full left-0', 'cursor-nesw-resize'],
  ['w', 'top-1/2 left-0', 'cursor-ew-resize'],
]

/** Um milímetro; com Shift, um décimo. */
const PASSO_DA_SETA = 10

/**
 * `elementos` stays null until something has really moved or changed size. A release that finds it
 * null commits nothing, so a plain click does not reach `aoMudar`.
 */
interface EmCurso {
  arrasto: Arrasto
  elementos: ElementoDoLayout[] | null
  guias: GuiaDeEncaixe[]
}

interface Props {
  desenho: DesenhoDoLayout
  qual: QualFaixa
  dados: DadosDaFaixa
  selecao: readonly string[]
  encaixar: boolean
  /** Quantas vezes a largura que cabe na tela; o que passa dela se alcança rolando. */
  ampliacao: number
  aoSelecionar: (ids: string[]) => void
  /**
   * Receives the whole element list of the band, unchanged ones included. Arrow keys pass 'setas'
   * as `grupo`; a drag passes no group.
   */
  aoMudar: (elementos: ElementoDoLayout[], grupo?: string) => void
  aoApagar: () => void
  aoSobrar: (ids: string[]) => void
}

/** A faixa em que se arrasta. Só ao soltar o ponteiro o desenho muda: um arrasto é um passo do desfazer. */
export function TelaDaFaixa(props: Props) {
  const { desenho, qual, dados, selecao, encaixar, ampliacao, aoSelecionar, aoMudar, aoApagar, aoSobrar } = props
  const [conteiner, cabe] = useLarguraDoConteiner()
  // With `cabe` at 800 and `ampliacao` at 1.5 the band is 1200 pixels wide, and the container
  // scrolls sideways to reach the rest.
  const largura = cabe * ampliacao
  const tela = useRef<HTMLDivElement>(null)
  const [emCurso, setEmCurso] = useState<EmCurso | null>(null)
  const zoom = zoomNaLargura(largura)
  // The band named by `qual` must exist in `desenho`; the assertion does not check it, and the
  // next lines read its fields.
  const guardada = desenho[qual]!
  // Swaps in the elements of the running gesture for this band alone. With no gesture, or one that
  // has changed nothing yet, the stored design is shown as it is.
  const mostrado = emCurso?.elementos ? { ...desenho, [qual]: { ...guardada, elementos: emCurso.elementos } } : desenho
  // Onde cada um se vê: o papel afasta a etiqueta do número.
  const elementos = layoutDesenhado(mostrado)[qual]!.elementos
  const area = { w: LARGURA_DA_FAIXA, h: guardada.altura }

  const ponteiroDe = ({ clientX, clientY, shiftKey, altKey }: PointerEvent): Ponteiro => {
    // The rectangle is read again at each event because scrolling the container moves it. At zoom
    // 2, a pointer 100 pixels right of the left edge gives x = 50.
    const { left, top } = tela.current!.getBoundingClientRect()
    return { x: (clientX - left) / zoom, y: (clientY - top) / zoom, shift: shiftKey, alt: altKey }
  }

  function aoApertar(evento: PointerEvent<HTMLDivElement>) {
    // Only the main button starts a gesture. A zoom of zero is refused because `ponteiroDe`
    // divides by it.
    if (evento.button !== 0 || !zoom) return
    // Capture keeps the move and release events coming here after the pointer leaves the band;
    // without it a drag could stay open.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    // Only the resize handles carry `data-alca`. Elsewhere this is undefined, and `apertar` falls
    // back to its null default.
    const alca = (evento.target as HTMLElement).dataset.alca as Alca | undefined
    const toque = apertar(elementos, selecao, ponteiroDe(evento), alca)
    // The selection changes on the press, not on the release, so the outlines follow at once.
    aoSelecionar(toque.selecao)
    setEmCurso({ arrasto: toque.arrasto, elementos: null, guias: [] })
  }

  function aoMover(evento: PointerEvent) {
    if (!emCurso) return
    // Works from the stored elements, not from the last preview: each step applies the full
    // distance since the press, and rounding does not pile up from move to move.
    const passo = arrastar(guardada.elementos, emCurso.arrasto, ponteiroDe(evento), { area, zoom, encaixar })
    // A lasso step, or one below the movement threshold, brings no `elementos`; the value already
    // held is kept, which is null for a lasso.
    setEmCurso({ ...passo, elementos: passo.elementos ?? emCurso.elementos })
  }

  function aoSoltar() {
    if (!emCurso) return
    // Clearing the state does not alter the `emCurso` this handler closed over, so the lines below
    // still read the finished gesture. A cancelled pointer only clears the state, and the preview
    // is dropped.
    setEmCurso(null)
    if (emCurso.arrasto.tipo === 'laco') {
      const tomados = soltarLaco(elementos, emCurso.arrasto)
      // A null result was a click on empty space: the selection that the press already set stands.
      if (tomados) aoSelecionar(tomados)
    } else if (emCurso.elementos) aoMudar(emCurso.elementos)
  }

  // Keys handled here end in `preventDefault`, which keeps arrows from scrolling the page. Other
  // keys return earlier and keep their normal effect.
  function aoTeclar(evento: KeyboardEvent) {
    const seta = SETAS[evento.key]
    if (evento.key === 'Escape' && selecao.length) {
      // While something is selected, Escape just clears the selection and goes no further up. With
      // an empty selection it passes on to whatever surrounds the band.
      evento.stopPropagation()
      aoSelecionar([])
    } else if (evento.key === 'Delete' || evento.key === 'Backspace') aoApagar()
    else if (seta && selecao.length) {
      const passo = evento.shiftKey ? 1 : PASSO_DA_SETA
      const andar = (e: ElementoDoLayout) => ({ ...e, x: e.x + seta[0] * passo, y: e.y + seta[1] * passo })
      // Selected elements that are locked stay where they are, while the others move by the same
      // step.
      aoMudar(
        guardada.elementos.map(e => (selecao.includes(e.id) && !e.travado ? andar(e) : e)),
        'setas',
      )
    } else return
    evento.preventDefault()
  }

  // The inverse of `ponteiroDe`: at zoom 2, x = 50 is drawn 100 pixels from the left.
  const naTela = ({ x, y, w, h }: { x: number; y: number; w: number; h: number }) => ({
    left: x * zoom,
    top: y * zoom,
    width: w * zoom,
    height: h * zoom,
  })
  const laco = emCurso?.arrasto.tipo === 'laco' ? caixaDoLaco(emCurso.arrasto) : null

  // Outlines, guides and the lasso let the pointer through, so a press on them lands on the band
  // itself. Handles take it back with `pointer-events-auto`, and appear only for a single,
  // unlocked, unrotated element; `apertar` checks the first two conditions again but not the
  // rotation.
  return (
    <div className="overflow-clip rounded-lg bg-slate-100 p-3 sm:p-5">
      {/* Numa tela de toque, arrastar a faixa não rola: a beira de baixo serve para isso. */}
      <div ref={conteiner} className={ampliacao > 1 ? 'overflow-x-auto pb-6' : undefined}>
        <div
          ref={tela}
          role="application"
          aria-label="Faixa do papel: arraste, ou use as setas"
          // biome-ignore lint/a11y/noNoninteractiveTabindex: as setas movem o que está selecionado.
          tabIndex={0}
          onPointerDown={aoApertar}
          onPointerMove={aoMover}
          onPointerUp={aoSoltar}
          onPointerCancel={() => setEmCurso(null)}
          onKeyDown={aoTeclar}
          className="relative touch-none shadow-sm outline-none select-none focus-visible:ring-2 focus-visible:ring-marca-600"
          style={{ width: largura, height: area.h * zoom }}
        >
          {largura > 0 && (
            <FaixaDesenhada desenho={mostrado} qual={qual} dados={dados} largura={largura} aoSobrar={aoSobrar} />
          )}
          {elementos
            .filter(({ id }) => selecao.includes(id))
            .map(elemento => (
              <div
                key={elemento.id}
                className="pointer-events-none absolute outline-2 outline-marca-600"
                style={{ ...naTela(elemento), rotate: `${elemento.rot}deg` }}
              >
                {selecao.length === 1 &&
                  !elemento.travado &&
                  // Girado, a borda que se arrasta não é a que anda: mede-se no painel.
                  elemento.rot === 0 &&
                  ALCAS.map(([alca, lugar, cursor]) => (
                    <span
                      key={alca}
                      data-alca={alca}
                      className={juntarClasses(
                        'pointer-events-auto absolute size-2.5 -translate-1/2 rounded-xs border border-marca-700 bg-white after:absolute after:-inset-1.5 pointer-coarse:after:-inset-3',
                        lugar,
                        cursor,
                      )}
                    />
                  ))}
              </div>
            ))}
          {emCurso?.guias.map(({ eixo, pos, de, ate, centro }) => (
            <div
              key={`${eixo}${pos}${de}${ate}`}
              className={juntarClasses('pointer-events-none absolute', centro ? 'bg-fuchsia-600' : 'bg-sky-500')}
              style={
                eixo === 'v'
                  ? { left: pos * zoom, top: de * zoom, width: 1, height: (ate - de) * zoom }
                  : { top: pos * zoom, left: de * zoom, height: 1, width: (ate - de) * zoom }
              }
            />
          ))}
          {laco && (
            <div
              className="pointer-events-none absolute border border-marca-600 bg-marca-500/10"
              style={naTela(laco)}
            />
          )}
        </div>
      </div>
    </div>
  )
}
