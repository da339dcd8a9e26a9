/*
 * Shows the card as rendered HTML and lays a transparent button over each visible element of the
 * current face, to select, move, resize, rotate, nudge or delete it. A press goes to pegar, which
 * selects the element and records the drag in a ref; arrastar turns later pointer moves into a new
 * element and snapping guides; soltar ends the drag. Changes go to estudio through mudar, and the
 * changed model comes back to redraw both card and boxes. Positions and sizes are percentages of
 * the card, while rotation works in screen pixels.
 */
import { Lock, RotateCw } from 'lucide-react'
import { type KeyboardEvent, type PointerEvent, useMemo, useRef, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { estiloDosCartoes } from '../desenho/estiloDosCartoes'
import { htmlDoCartaoLido } from '../desenho/htmlDoCartao'
import type { DadosDoCracha, ElementoDoCracha } from '../tipos'
import {
  type Arrasto,
  anguloDoGiro,
  comecouAAndar,
  type Guias,
  mover,
  type Ponto,
  redimensionarPeloCanto,
  SEM_GUIAS,
} from './arrastar'
import { nomeDoElemento, trocarElemento } from './elementos'
import type { Estudio } from './useEstudio'

/**
 * Steps in percent of the card side, not in millimetres: 0.5 on a side of 60 mm is 0.3 mm.
 */
const PASSO_DAS_SETAS: Record<string, Ponto> = {
  ArrowLeft: { x: -0.5, y: 0 },
  ArrowRight: { x: 0.5, y: 0 },
  ArrowUp: { x: 0, y: -0.5 },
  ArrowDown: { x: 0, y: 0.5 },
}

interface Props {
  estudio: Estudio
  dados: DadosDoCracha
  alturaPx: number
  aoEscolher: () => void
}

/** O cartão e, por cima dele, uma caixa transparente para pegar cada elemento. */
export function Prancheta({ estudio, dados, alturaPx, aoEscolher }: Props) {
  const { modelo, face, elemento: escolhido, escolher, mudar } = estudio
  const cartao = useRef<HTMLDivElement>(null)
  // A ref rather than state, so that starting or ending a drag needs no render and the handlers
  // read the current value at once. The focus handler of the boxes reads it too, to leave the
  // selection alone during a drag.
  const arrasto = useRef<Arrasto | null>(null)
  const [guias, setGuias] = useState<Guias>(SEM_GUIAS)
  // Rebuilds the markup only when the model, face, data or height changes, not when a guide or the
  // selection does. It has to stay above the early return, since hooks must run in the same order
  // on every render, and so it copes with a missing model itself.
  const html = useMemo(
    () => (modelo ? htmlDoCartaoLido(modelo, face, { modo: 'editor', dados, escala: { alturaPx } }) : ''),
    [modelo, face, dados, alturaPx],
  )
  if (!modelo) return null

  // Converts a screen position to percent of the card, measured afresh so that scrolling or
  // resizing does not matter. With the card 200 px wide starting at 100, clientX 150 gives 25.
  // Outside the card the result falls below 0 or above 100.
  const emPorcentagem = ({ clientX, clientY }: { clientX: number; clientY: number }): Ponto => {
    const { left, top, width, height } = cartao.current!.getBoundingClientRect()
    return { x: ((clientX - left) / width) * 100, y: ((clientY - top) / height) * 100 }
  }

  function pegar(evento: PointerEvent, elemento: ElementoDoCracha, tipo: Arrasto['tipo']) {
    if (evento.button !== 0) return
    // The card itself clears the selection on pointer down; if the event bubbled up, it would undo
    // the choice made on the next line.
    evento.stopPropagation()
    escolher(elemento)
    aoEscolher()
    // A locked element can be selected, but no drag is recorded for it, so later moves are
    // ignored.
    if (elemento.travado) return
    // Sends further pointer events to the pressed button even when the pointer leaves it, so the
    // drag does not stop at the edge and the release is noticed.
    evento.currentTarget.setPointerCapture(evento.pointerId)
    // The time in grupo gives the moves of one drag a shared name and a later drag of the same
    // element another one.
    const em = Date.now()
    const { id, x, y, largura, altura, campo } = elemento
    const apertadoEm = { x: evento.clientX, y: evento.clientY }
    if (tipo === 'mover') {
      const ponto = emPorcentagem(evento)
      // Keeps the distance from the element's corner to the pointer, so the element does not jump
      // under it. With x at 10 and the press at 14, dx is 4; moving the pointer to 34 puts x at
      // 30.
      arrasto.current = { tipo, id, apertadoEm, grupo: `mover-${id}-${em}`, dx: ponto.x - x, dy: ponto.y - y }
    } else if (tipo === 'redimensionar') {
      // The QR code keeps the ratio it had at the press. Both sides are percentages, so 30 by 20
      // gives 1.5, and a width of 45 leads to a height of 30. For other elements null leaves the
      // choice to Shift.
      const proporcao = campo === 'qrVerificacao' ? largura / altura : null
      arrasto.current = { tipo, id, apertadoEm, grupo: `tam-${id}-${em}`, proporcao }
    } else {
      // The centre is taken in pixels because percentages stretch the two axes differently on a
      // card that is not square, which would distort the angle. It can be fixed at the press, as
      // turning does not move it.
      const { left, top, width, height } = cartao.current!.getBoundingClientRect()
      const cx = left + ((x + largura / 2) / 100) * width
      const cy = top + ((y + altura / 2) / 100) * height
      arrasto.current = { tipo, id, apertadoEm, grupo: `girar-${id}-${em}`, cx, cy }
    }
  }

  function arrastar(evento: PointerEvent) {
    const curso = arrasto.current
    const elemento = modelo?.campos.find(({ id }) => id === curso?.id)
    const daTela = { x: evento.clientX, y: evento.clientY }
    // Moves also arrive while merely hovering, when curso is null. comecouAAndar comes last
    // because it needs a drag and marks it as started once the pointer is 3 px away; from then on,
    // coming back closer does not stop it.
    if (!curso || !modelo || !elemento || !comecouAAndar(curso, daTela)) return
    const semEncaixe = evento.altKey
    const ponteiro = emPorcentagem(evento)
    const passo = () => {
      if (curso.tipo === 'mover')
        return mover(modelo, elemento, { x: ponteiro.x - curso.dx, y: ponteiro.y - curso.dy }, { semEncaixe })
      if (curso.tipo === 'redimensionar') {
        // Shift is read on each move, so it can be pressed or released halfway. A ratio fixed at
        // the press wins over it, and resizing with any ratio skips snapping.
        const proporcao = curso.proporcao ?? (evento.shiftKey ? elemento.largura / elemento.altura : null)
        return redimensionarPeloCanto(modelo, elemento, ponteiro, { proporcao, semEncaixe })
      }
      const rotacao = anguloDoGiro({ x: curso.cx, y: curso.cy }, daTela, evento.shiftKey)
      return { elemento: { ...elemento, rotacao }, guias: SEM_GUIAS }
    }
    const { elemento: novo, guias: achadas } = passo()
    setGuias(achadas)
    mudar(atual => trocarElemento(atual, curso.id, () => novo), curso.grupo)
  }

  // Also runs when the browser cancels the pointer, so neither a drag nor its guide lines outlive
  // the gesture.
  function soltar() {
    arrasto.current = null
    setGuias(SEM_GUIAS)
  }

  function teclar(evento: KeyboardEvent, { id, travado }: ElementoDoCracha) {
    const passo = PASSO_DAS_SETAS[evento.key]
    if (passo && !travado) {
      // Keeps the arrow keys from scrolling the page while they move the element.
      evento.preventDefault()
      // Adds the step to the element in the model handed to the callback, not to the one from the
      // render, so quick repeats add up: four presses to the right take x from 10 to 12.
      mudar(
        atual => trocarElemento(atual, id, este => ({ ...este, x: este.x + passo.x, y: este.y + passo.y })),
        `setas-${id}`,
      )
    } else if (evento.key === 'Delete' && !travado) {
      evento.preventDefault()
      mudar(atual => ({ ...atual, campos: atual.campos.filter(campo => campo.id !== id) }))
    }
  }

  // Shared by the box and its two handles, since the captured events go to whichever button was
  // pressed.
  const doDedo = { onPointerMove: arrastar, onPointerUp: soltar, onPointerCancel: soltar }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: apertar fora dos elementos só tira a escolha; Esc faz o mesmo.
    <div
      ref={cartao}
      className="relative shrink-0 shadow-lg ring-1 ring-slate-300 select-none"
      onPointerDown={() => escolher(null)}
      onKeyDown={({ key }) => key === 'Escape' && escolher(null)}
    >
      <style>{estiloDosCartoes}</style>
      {/* biome-ignore lint/security/noDangerouslySetInnerHtml: é o mesmo desenho do papel, com tudo escapado. */}
      <div aria-hidden dangerouslySetInnerHTML={{ __html: html }} />
      {modelo.campos.map(elemento => {
        // Elements of the other face and hidden ones get no box, so they cannot be picked on the
        // card.
        if (elemento.face !== face || elemento.oculto) return null
        const { id, x, y, largura, altura, rotacao, travado } = elemento
        const ativo = id === escolhido?.id
        return (
          <div
            key={id}
            className={juntarClasses('absolute', ativo && 'z-10')}
            style={{
              left: `${x}%`,
              top: `${y}%`,
              width: `${largura}%`,
              height: `${altura}%`,
              transform: `rotate(${rotacao}deg)`,
            }}
          >
            <button
              type="button"
              title={nomeDoElemento(elemento)}
              aria-label={nomeDoElemento(elemento)}
              aria-pressed={ativo}
              onPointerDown={evento => pegar(evento, elemento, 'mover')}
              onFocus={() => !ativo && !arrasto.current && escolher(elemento)}
              onKeyDown={evento => teclar(evento, elemento)}
              {...doDedo}
              className={juntarClasses(
                'absolute inset-0 size-full',
                ativo ? 'outline-2 outline-marca-600' : 'hover:outline-1 hover:outline-marca-400',
                ativo && !travado ? 'cursor-move touch-none' : 'cursor-pointer',
              )}
            />
            {ativo && travado && (
              <span className="absolute -top-3 -right-3 rounded-full bg-slate-700 p-1 text-white" title="Travado">
                <Lock aria-hidden size={12} />
              </span>
            )}
            {ativo && !travado && (
              <>
                <button
                  type="button"
                  tabIndex={-1}
                  title="Arraste para redimensionar (Shift mantém a proporção)"
                  onPointerDown={evento => pegar(evento, elemento, 'redimensionar')}
                  {...doDedo}
                  className="absolute -right-2 -bottom-2 size-4 cursor-nwse-resize touch-none rounded-sm border-2 border-marca-600 bg-white after:absolute after:-inset-3"
                />
                <button
                  type="button"
                  tabIndex={-1}
                  title="Arraste para girar (Shift = de 15 em 15°)"
                  onPointerDown={evento => pegar(evento, elemento, 'girar')}
                  {...doDedo}
                  className="absolute -top-7 left-1/2 grid size-5 -translate-x-1/2 cursor-grab touch-none place-items-center rounded-full border-2 border-marca-600 bg-white text-marca-700"
                >
                  <RotateCw aria-hidden size={11} />
                </button>
              </>
            )}
          </div>
        )
      })}
      {guias.x !== undefined && (
        <i
          className="pointer-events-none absolute inset-y-0 border-l border-fuchsia-600"
          style={{ left: `${guias.x}%` }}
        />
      )}
      {guias.y !== undefined && (
        <i
          className="pointer-events-none absolute inset-x-0 border-t border-fuchsia-600"
          style={{ top: `${guias.y}%` }}
        />
      )}
    </div>
  )
}
