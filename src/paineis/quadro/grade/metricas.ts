/*
 * Splits a screen into cell sizes in pixels from its width, height and row count, then turns a
 * block's grid position into a pixel box using those same sizes.
 */
import type { PosicaoNaParede } from '../tipos'
import { colunasDaGrade } from './gradeDaTv'

const VAO_DA_TV = 16

export interface MetricasDaGrade {
  larguraColunaPx: number
  alturaLinhaPx: number
  vaoPx: number
}

/**
 * Gaps lie only between parts: 1064 px in 5 parts with 16 px gaps is (1064 - 64) / 5 = 200. Too
 * little room gives 0, not a negative size.
 */
const porParte = (total: number, partes: number, vaoPx: number): number =>
  Math.max(0, (total - (partes - 1) * vaoPx) / partes)

/** As linhas da tela enchem a altura que há, seja qual for a televisão. */
export const metricasDaGrade = (
  larguraPx: number,
  alturaPx: number,
  linhas: number,
  vaoPx = VAO_DA_TV,
): MetricasDaGrade => ({
  larguraColunaPx: porParte(larguraPx, colunasDaGrade, vaoPx),
  alturaLinhaPx: porParte(alturaPx, Math.max(1, linhas), vaoPx),
  vaoPx,
})

export function geometriaDoBloco(
  { x, y, w, h }: Omit<PosicaoNaParede, 'id'>,
  { larguraColunaPx, alturaLinhaPx, vaoPx }: MetricasDaGrade,
) {
  // A block also covers the gaps inside it: with 100 px columns and a 16 px gap, w = 2 is 216 wide
  // and x = 2 starts at 232.
  return {
    left: x * (larguraColunaPx + vaoPx),
    top: y * (alturaLinhaPx + vaoPx),
    width: w * larguraColunaPx + (w - 1) * vaoPx,
    height: h * alturaLinhaPx + (h - 1) * vaoPx,
  }
}
