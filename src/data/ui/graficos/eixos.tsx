/*
 * Offers the pieces for charts drawn by hand in SVG: an Area with the measurements, a conversion
 * from value to height, the grid, a legend and an empty-state message. areaDoGrafico comes first,
 * and Grade and alturaDoValor must receive the same Area for the drawing to line up with its axis.
 */
import type { ReactNode } from 'react'
import { CORPO_DO_EIXO, type Faixa, linhasDaGrade, margemDosRotulos } from './medidas'

export interface Area {
  largura: number
  margem: number
  topo: number
  /** Altura do miolo, sem os rótulos de baixo. */
  miolo: number
  faixa: Faixa
}

/**
 * The left margin is derived from the formatted grid labels, so pass the same formatar to Grade or
 * the labels may not fit.
 */
export const areaDoGrafico = (
  largura: number,
  topo: number,
  miolo: number,
  faixa: Faixa,
  formatar: (valor: number) => string,
): Area => ({ largura, topo, miolo, faixa, margem: margemDosRotulos(linhasDaGrade(faixa).map(formatar)) })

/**
 * SVG y grows downwards, so the maximum lands at topo and the minimum at topo + miolo. With topo
 * 10, miolo 100 and a range of 0 to 200, the value 50 gives 10 + 150 / 200 * 100 = 85. The range
 * must have max above min, or this divides by zero.
 */
export const alturaDoValor = ({ topo, miolo, faixa }: Area, valor: number): number =>
  topo + ((faixa.max - valor) / (faixa.max - faixa.min)) * miolo

export function Grade({ area, formatar }: { area: Area; formatar: (valor: number) => string }) {
  // Drawn after the grid so that the darker zero line covers the light one at the same height.
  const zero = alturaDoValor(area, 0)
  return (
    <g aria-hidden>
      {linhasDaGrade(area.faixa).map((valor, i) => {
        const y = alturaDoValor(area, valor)
        return (
          <g key={i}>
            <line x1={area.margem} x2={area.largura} y1={y} y2={y} className="stroke-slate-200" />
            <text
              x={area.margem - 8}
              y={y}
              dy="0.35em"
              textAnchor="end"
              fontSize={CORPO_DO_EIXO}
              className="fill-slate-600 tabular-nums"
            >
              {formatar(valor)}
            </text>
          </g>
        )
      })}
      <line x1={area.margem} x2={area.largura} y1={zero} y2={zero} className="stroke-slate-400" />
    </g>
  )
}

export const SemDados = ({ children }: { children: ReactNode }) => (
  <p className="py-6 text-center text-sm text-slate-600">{children}</p>
)

export const Legenda = ({ itens }: { itens: readonly { nome: ReactNode; cor: string }[] }) => (
  <ul className="flex flex-wrap gap-x-4 gap-y-1 text-xs text-slate-700">
    {itens.map(({ nome, cor }, i) => (
      <li key={i} className="flex items-center gap-1.5">
        <span aria-hidden className="size-2.5 shrink-0 rounded-xs" style={{ backgroundColor: cor }} />
        {nome}
      </li>
    ))}
  </ul>
)
