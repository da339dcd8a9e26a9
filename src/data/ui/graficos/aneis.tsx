/*
 * Holds two independent rings: one splits an amount of money into slices with a legend, the other
 * shows a score from 0 to 100. The first prepares colours and tooltips, hands the drawing to a
 * lazily loaded component and lays the total over it as HTML. The second draws its own SVG
 * directly.
 */
import { lazy } from 'react'
import { formatarCentavos, formatarCentavosCurto } from '../../texto/dinheiro'
import { formatarPercentual, noIntervalo } from '../../texto/numeros'
import { MolduraDoGrafico, SemDados } from './moldura'
import { PALETA_FINANCEIRA } from './paleta'

/**
 * The percentage is used as given; it is not checked against valorCentavos, nor are the slices
 * checked to add up to 100.
 */
export interface FatiaDaRosca {
  rotulo: string
  valorCentavos: number
  /** De 0 a 100. */
  pct: number
  cor?: string
}

interface PropsDaRosca {
  fatias: readonly FatiaDaRosca[]
  /**
   * Shown as received and not summed from the slices, so the caller has to keep the two
   * consistent.
   */
  total: number
  rotuloCentro?: string
  tamanho?: number
}

/**
 * Kept at module level so that the component has one identity; created during a render, it would
 * be a new type each time and remount.
 */
const Rosca = lazy(() => import('./desenho/Rosca'))

export function GraficoRosca({ fatias, total, rotuloCentro, tamanho = 168 }: PropsDaRosca) {
  if (fatias.length === 0) return <SemDados>Nada a mostrar.</SemDados>
  // Keeps the order of fatias, which the legend also follows, and applies the same neutral
  // fallback colour, so drawing and legend match.
  const desenhadas = fatias.map(({ rotulo, valorCentavos, pct, cor = PALETA_FINANCEIRA.neutro }) => ({
    pct,
    cor,
    dica: `${rotulo}: ${formatarCentavos(valorCentavos)} (${formatarPercentual(pct, 0)})`,
  }))

  // The total covers the ring, and pointer-events-none lets the pointer through to the slices
  // underneath.
  return (
    <div className="flex flex-wrap items-center justify-center gap-x-6 gap-y-3">
      <div className="relative shrink-0" style={{ width: tamanho }}>
        <MolduraDoGrafico nome={`Composição de ${formatarCentavos(total)} em ${fatias.length} fatias`} altura={tamanho}>
          {() => <Rosca fatias={desenhadas} tamanho={tamanho} />}
        </MolduraDoGrafico>
        <p className="pointer-events-none absolute inset-0 flex flex-col items-center justify-center leading-tight">
          <span className="text-[0.9375rem] font-bold text-slate-900 tabular-nums">{formatarCentavosCurto(total)}</span>
          <span className="text-[0.625rem] text-slate-600">{rotuloCentro}</span>
        </p>
      </div>
      <ul className="flex min-w-40 flex-1 flex-col gap-1.5 text-sm">
        {fatias.map(({ rotulo, pct, cor }, i) => (
          <li key={i} className="flex items-center gap-2">
            <span
              aria-hidden
              className="size-2.5 shrink-0 rounded-xs"
              style={{ backgroundColor: cor ?? PALETA_FINANCEIRA.neutro }}
            />
            <span className="min-w-0 flex-1 truncate text-slate-700">{rotulo}</span>
            <span className="font-medium tabular-nums">{formatarPercentual(pct, 0)}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}

/**
 * Both limits are inclusive: 80 gets receita, 79 and 50 get atencao, and 49 gets gasto.
 */
const corDaNota = (nota: number) => {
  if (nota >= 80) return PALETA_FINANCEIRA.receita
  return nota >= 50 ? PALETA_FINANCEIRA.atencao : PALETA_FINANCEIRA.gasto
}

interface PropsDoAnel {
  nota: number
  rotulo?: string
  tamanho?: number
}

/**
 * With pathLength at 100, the dash is measured in points and needs no circumference: a score of 73
 * is a dash of 73. The rotation of -90 degrees starts it at the top. At 0 the circle is omitted,
 * since its round cap would leave a dot.
 */
export function AnelDeNota({ nota, rotulo, tamanho = 104 }: PropsDoAnel) {
  // Rounding comes first, so the number, the arc and the colour use the same integer: 79.6 is
  // shown as 80 and coloured as 80.
  const pontos = noIntervalo(Math.round(nota), 0, 100)
  const traco = Math.max(8, tamanho * 0.1)
  // At the default size of 104 the stroke is 10.4, which gives 52 - 5.2 - 2 = 44.8.
  const raio = tamanho / 2 - traco / 2 - 2
  const centro = tamanho / 2
  return (
    <div className="flex shrink-0 flex-col items-center gap-1">
      <svg role="img" aria-label={`Nota ${pontos} de 100`} width={tamanho} height={tamanho}>
        <g fill="none" strokeWidth={traco} transform={`rotate(-90 ${centro} ${centro})`}>
          <circle cx={centro} cy={centro} r={raio} className="stroke-slate-200" />
          {pontos > 0 && (
            <circle
              cx={centro}
              cy={centro}
              r={raio}
              stroke={corDaNota(pontos)}
              strokeLinecap="round"
              pathLength={100}
              strokeDasharray={`${pontos} 100`}
            />
          )}
        </g>
        <text
          x={centro}
          y={centro}
          dy="0.35em"
          textAnchor="middle"
          fontSize={tamanho * 0.28}
          fontWeight={700}
          className="fill-slate-900 tabular-nums"
        >
          {pontos}
        </text>
      </svg>
      {rotulo && <span className="text-xs text-slate-600">{rotulo}</span>}
    </div>
  )
}
