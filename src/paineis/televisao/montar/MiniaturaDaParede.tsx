/*
 * Draws a layout as a small decorative picture in which one viewBox unit is one grid cell, so
 * block positions are used unconverted.
 */
import { colunasDaGrade, fundoDoLayout, type Layout } from '../../quadro/grade/gradeDaTv'

/**
 * Stretching fills the picture, so without this minimum a 3-row layout would look full instead of
 * half full.
 */
const MENOS_LINHAS = 6
const FOLGA = 0.08

export const MiniaturaDaParede = ({ layout }: { layout: Layout }) => (
  <svg
    aria-hidden
    viewBox={`0 0 ${colunasDaGrade} ${Math.max(MENOS_LINHAS, fundoDoLayout(layout))}`}
    preserveAspectRatio="none"
    className="h-9 w-16 rounded-md bg-slate-100 text-slate-400"
  >
    {layout.map(({ id, x, y, w, h }) => (
      <rect
        key={id}
        x={x + FOLGA}
        y={y + FOLGA}
        width={w - 2 * FOLGA}
        height={h - 2 * FOLGA}
        rx={0.15}
        fill="currentColor"
      />
    ))}
  </svg>
)
