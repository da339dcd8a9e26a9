/*
 * Draws the panel's list as a grid and turns pointer and keyboard gestures into new lists. A press
 * starts a gesture, moves update it and the release closes it; the gesture lives in local state,
 * while the list itself belongs to `edicao` and is replaced through `mudar`. Moving a card touches
 * the list only on release, but widening rewrites it during the drag, so the two are finished and
 * cancelled differently.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react'
import { secoesDoArranjo } from '../quadro/arranjo/arranjo'
import { rotuloDaLargura } from '../quadro/arranjo/larguras'
import { GradeDeCartoes } from '../quadro/grade/GradeDeCartoes'
import type { PecaDoPainel } from '../quadro/tipos'
import { type Alvo, alvoDoArrasto, larguraArrastada, rolarJunto } from './arrasto'
import { PecaNaGrade } from './PecaNaGrade'
import { andarNaLista, larguraVizinha, type Passo, porAoLado } from './pecas'
import type { EdicaoDaLista } from './useEdicaoDaLista'

/**
 * Below this distance a press still counts as a click: 3 px across and 4 px down make 5, so
 * nothing is dragged yet.
 */
const COMECA_A_ARRASTAR_PX = 6

/**
 * The steps are -1 and 1, never 0, so a plain truth test is enough to tell an arrow from another
 * key.
 */
const PASSOS: Readonly<Record<string, Passo>> = { ArrowLeft: -1, ArrowUp: -1, ArrowRight: 1, ArrowDown: 1 }

/**
 * For 'mover', x and y stay at the point of the press, because the distance is measured from
 * there. For 'alargar', `antes` keeps the list as it was before the first change, for cancelling
 * and for the final record.
 */
type Gesto =
  | { tipo: 'mover'; id: string; x: number; y: number; comecou: boolean; alvo: Alvo | null }
  | { tipo: 'alargar'; id: string; antes: readonly PecaDoPainel[] }

interface Props {
  edicao: EdicaoDaLista
  selecionada: string
  aoSelecionar: (id: string) => void
}

/** O painel como ele aparece, com cada cartão ao alcance do mouse e do teclado. */
export function GradeDoEditor({ edicao, selecionada, aoSelecionar }: Props) {
  const { pecas, mudar, tirar, tituloDe, motivos, anunciar } = edicao
  const grade = useRef<HTMLDivElement>(null)
  const [gesto, setGesto] = useState<Gesto | null>(null)

  /** Depois de redesenhada: mudada de lugar, a peça perderia o foco. */
  const focar = (id: string | undefined) =>
    id &&
    requestAnimationFrame(() =>
      grade.current?.querySelector<HTMLElement>(`[data-peca="${CSS.escape(id)}"]`)?.focus({ preventScroll: true }),
    )

  function aoPressionar(evento: PointerEvent<HTMLElement>, id: string) {
    if (evento.button !== 0) return
    // With the pointer captured, moves and the release keep reaching this card even when the
    // pointer is over another one or outside the grid.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    setGesto({ tipo: 'mover', id, x: evento.clientX, y: evento.clientY, comecou: false, alvo: null })
  }

  function aoMover({ clientX: x, clientY: y }: PointerEvent<HTMLElement>) {
    if (!gesto || !grade.current) return
    if (gesto.tipo === 'alargar') {
      const largura = larguraArrastada(grade.current, gesto.id, x)
      // Moves come far more often than the width changes, so the list is left alone while the
      // width is the same.
      if (largura && pecas.find(({ id }) => id === gesto.id)?.largura !== largura)
        mudar(
          pecas.map(peca => (peca.id === gesto.id ? { ...peca, largura } : peca)),
          { comPasso: false },
        )
      return
    }
    // Once begun, the drag stays begun, even if the pointer returns to where it started; otherwise
    // the release there would count as a click.
    const comecou = gesto.comecou || Math.hypot(x - gesto.x, y - gesto.y) >= COMECA_A_ARRASTAR_PX
    if (!comecou) return
    // Runs on the one move that crosses the threshold, so the dragged card is selected once and
    // not at each move.
    if (!gesto.comecou) aoSelecionar(gesto.id)
    rolarJunto(grade.current, y)
    setGesto({ ...gesto, comecou, alvo: alvoDoArrasto(grade.current, gesto.id, x, y) })
  }

  // A drag with no target changes nothing, and a press that never became a drag selects the card.
  // After widening, `pecas` already has the final width, so the list from before the gesture goes
  // along as `de`.
  function aoSoltar() {
    if (gesto?.tipo === 'mover' && gesto.alvo) mudar(porAoLado(pecas, gesto.id, gesto.alvo.id, gesto.alvo.lado))
    if (gesto?.tipo === 'mover' && !gesto.comecou) aoSelecionar(gesto.id)
    if (gesto?.tipo === 'alargar') mudar(pecas, { de: gesto.antes })
    setGesto(null)
  }

  // Only widening has something to restore. Clearing the gesture also makes later moves of the
  // same press do nothing.
  function largar() {
    if (gesto?.tipo === 'alargar') mudar(gesto.antes, { comPasso: false })
    setGesto(null)
  }

  function aoTeclar(evento: KeyboardEvent<HTMLElement>, peca: PecaDoPainel) {
    // Keys pressed on something inside the card bubble up to here and must not move or remove it.
    if (evento.target !== evento.currentTarget) return
    const passo = PASSOS[evento.key]
    if (passo) {
      // The arrows would otherwise scroll the page as well.
      evento.preventDefault()
      aoSelecionar(peca.id)
      if (evento.shiftKey) {
        const largura = larguraVizinha(peca.largura, passo)
        mudar(pecas.map(uma => (uma === peca ? { ...peca, largura } : uma)))
        anunciar(`Largura: ${rotuloDaLargura(largura)}.`)
      } else {
        const novas = andarNaLista(pecas, peca.id, passo)
        const lugar = novas.findIndex(({ id }) => id === peca.id)
        // Read from the new list, since the piece there is the one that tells which section it
        // ended in.
        const secao = novas[lugar]?.secao
        mudar(novas)
        anunciar(`Posição ${lugar + 1} de ${novas.length}${secao ? `, em ${secao}` : ''}.`)
      }
      focar(peca.id)
    } else if (evento.key === 'Delete') {
      // The place is taken from the list before the removal, and focus goes to the next card or
      // else the previous one. Removing the last of three gives place 2: index 3 is empty, so
      // index 1 gets the focus.
      const lugar = pecas.indexOf(peca)
      tirar(peca.id)
      focar((pecas[lugar + 1] ?? pecas[lugar - 1])?.id)
    } else if (evento.key === 'Escape') {
      // During a gesture Escape cancels it and keeps the selection; a second one clears the
      // selection.
      if (gesto) largar()
      else aoSelecionar('')
    }
  }

  return (
    <div ref={grade} className="flex flex-col gap-8">
      {secoesDoArranjo(pecas).map(({ secao, pecas: dela }) => (
        <section key={dela[0]!.id} aria-label={secao}>
          {secao && <h3 className="mb-2 text-sm font-semibold text-slate-900">{secao}</h3>}
          <GradeDeCartoes>
            {dela.map(peca => (
              <PecaNaGrade
                key={peca.id}
                peca={peca}
                titulo={tituloDe(peca)}
                motivo={motivos.get(peca.id)}
                selecionada={selecionada === peca.id}
                arrastada={gesto?.tipo === 'mover' && gesto.comecou && gesto.id === peca.id}
                alvo={gesto?.tipo === 'mover' && gesto.alvo?.id === peca.id ? gesto.alvo : null}
                aoAlargar={() => setGesto({ tipo: 'alargar', id: peca.id, antes: pecas })}
                onPointerDown={evento => aoPressionar(evento, peca.id)}
                onPointerMove={aoMover}
                onPointerUp={aoSoltar}
                onPointerCancel={largar}
                onKeyDown={evento => aoTeclar(evento, peca)}
              />
            ))}
          </GradeDeCartoes>
        </section>
      ))}
    </div>
  )
}
