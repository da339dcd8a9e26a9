/*
 * Turns pointer drags into new layouts, for moving a block, stretching it or bringing one in from
 * outside. Starting a gesture stores the point and the piece; window listeners then work out a
 * preview on each pointer move, always from the original layout, so rounding does not add up.
 * Releasing works out the layout once more and reports it, while largar drops the gesture and
 * reports nothing.
 */
import { type PointerEvent, type RefObject, useCallback, useEffect, useEffectEvent, useState } from 'react'
import {
  adicionarPeca,
  type BordasDaPeca,
  type Layout,
  moverPeca,
  redimensionarPeca,
} from '../../quadro/grade/gradeDaTv'
import type { MetricasDaGrade } from '../../quadro/grade/metricas'
import type { BlocoDoPainel, PosicaoNaParede } from '../../quadro/tipos'

/**
 * The start point is in window pixels, and peca is the piece as it was when pressed, so offsets
 * are measured from there.
 */
type Gesto = { x: number; y: number } & (
  | { tipo: 'mover'; peca: PosicaoNaParede }
  | { tipo: 'esticar'; peca: PosicaoNaParede; bordas: BordasDaPeca }
  | { tipo: 'trazer'; bloco: BlocoDoPainel }
)
/**
 * Just the coordinates, so that React events and the native ones from window both fit.
 */
type Ponto = Pick<PointerEvent<HTMLElement>, 'clientX' | 'clientY'>

interface Parede {
  /** A grade, na escala em que se vê. */
  grade: RefObject<HTMLElement | null>
  layout: Layout
  metricas: MetricasDaGrade
  escala: number
  aoMudar: (layout: PosicaoNaParede[], selecionada: string) => void
}

/** Os blocos se movem enquanto se arrasta, e a mudança só vale ao soltar. */
export function useGestosDaParede({ grade, layout, metricas, escala, aoMudar }: Parede) {
  const [gesto, setGesto] = useState<Gesto | null>(null)
  const [previa, setPrevia] = useState<PosicaoNaParede[] | null>(null)
  // Distance on screen between the starts of two columns, gap included: 60 px plus 20 px at a
  // scale of 0.5 gives 40.
  const passoX = (metricas.larguraColunaPx + metricas.vaoPx) * escala
  const passoY = (metricas.alturaLinhaPx + metricas.vaoPx) * escala

  function layoutCom(feito: Gesto, { clientX, clientY }: Ponto): PosicaoNaParede[] | null {
    // Rounds to the nearest column: with a step of 40, dragging 50 px (1.25) moves one column and
    // 70 px (1.75) moves two.
    const colunas = Math.round((clientX - feito.x) / passoX)
    const linhas = Math.round((clientY - feito.y) / passoY)
    if (feito.tipo === 'mover') {
      const { peca } = feito
      return moverPeca(layout, peca.id, { ...peca, x: peca.x + colunas, y: peca.y + linhas })
    }
    if (feito.tipo === 'esticar')
      return moverPeca(layout, feito.peca.id, redimensionarPeca(feito.peca, feito.bordas, colunas, linhas))
    const caixa = grade.current?.getBoundingClientRect()
    // Outside the left, right or top edge there is no layout, so the preview disappears and a
    // release changes nothing. Below the grid is accepted, which lets a block land under the last
    // row.
    if (!caixa || clientX < caixa.left || clientX > caixa.right || clientY < caixa.top) return null
    // Rounded down because this is the cell under the pointer, not a distance: 70 px from the edge
    // with a step of 40 is column 1, where rounding would give 2.
    const lugar = { x: Math.floor((clientX - caixa.left) / passoX), y: Math.floor((clientY - caixa.top) / passoY) }
    return adicionarPeca(layout, feito.bloco, lugar)
  }

  // Kept stable because the effect below depends on it; a new function on each render would attach
  // the listeners again every time.
  const largar = useCallback(() => {
    setGesto(null)
    setPrevia(null)
  }, [])

  const aoMover = useEffectEvent((evento: Ponto) => gesto && setPrevia(layoutCom(gesto, evento)))
  const aoSoltar = useEffectEvent((evento: Ponto) => {
    // Worked out from the release point and not from the preview, which is still null if the
    // pointer never moved. A plain click on a block therefore reports it as selected too.
    const novo = gesto && layoutCom(gesto, evento)
    if (novo) aoMudar(novo, gesto.tipo === 'trazer' ? gesto.bloco.id : gesto.peca.id)
    largar()
  })
  const arrastando = gesto !== null
  // Depends on whether there is a gesture, not on its details, so the listeners are attached once
  // per drag. On window they keep following the pointer outside the grid, and one abort removes
  // all three.
  useEffect(() => {
    if (!arrastando) return
    const parada = new AbortController()
    const { signal } = parada
    window.addEventListener('pointermove', evento => aoMover(evento), { signal })
    window.addEventListener('pointerup', evento => aoSoltar(evento), { signal })
    window.addEventListener('pointercancel', largar, { signal })
    return () => parada.abort()
  }, [arrastando, largar])

  const em = ({ clientX: x, clientY: y }: Ponto) => ({ x, y })
  return {
    previa,
    arrastando,
    largar,
    mover: (peca: PosicaoNaParede, evento: Ponto) => setGesto({ tipo: 'mover', peca, ...em(evento) }),
    esticar: (peca: PosicaoNaParede, bordas: BordasDaPeca, evento: Ponto) =>
      setGesto({ tipo: 'esticar', peca, bordas, ...em(evento) }),
    trazer: (bloco: BlocoDoPainel, evento: Ponto) => setGesto({ tipo: 'trazer', bloco, ...em(evento) }),
  }
}
