/*
 * Draws a ring chart whose slices are percentages of a full turn, each with its own colour and
 * tooltip.
 */
import { Pie, PieChart, type PieSectorShapeProps, Sector } from 'recharts'

interface Props {
  fatias: readonly { pct: number; cor: string; dica: string }[]
  tamanho: number
}

/**
 * Recharts counts angles counterclockwise from the right, so 90 is the top and a falling angle
 * goes clockwise. Slices adding up to 75 end at 90 - 270 = -180, which leaves the last quarter
 * open.
 */
const MEIO_DIA = 90

export default function Rosca({ fatias, tamanho }: Props) {
  // Leaves 6 px around the ring. With tamanho 120 the outer radius is 54, the thickness 19.2 and
  // the inner radius 34.8.
  const raio = tamanho / 2 - 6
  // Fatias que não somam cem deixam o resto da volta vazio.
  const ocupado = Math.min(
    100,
    fatias.reduce((soma, { pct }) => soma + pct, 0),
  )
  return (
    <PieChart width={tamanho} height={tamanho} accessibilityLayer={false}>
      <Pie
        data={fatias}
        dataKey="pct"
        outerRadius={raio}
        innerRadius={raio - Math.max(16, tamanho * 0.16)}
        startAngle={MEIO_DIA}
        endAngle={MEIO_DIA - ocupado * 3.6}
        rootTabIndex={-1}
        isAnimationActive={false}
        shape={(setor: PieSectorShapeProps) => (
          <g className="hover:opacity-80">
            <title>{fatias[setor.index]?.dica}</title>
            <Sector {...setor} fill={fatias[setor.index]?.cor} stroke="#fff" strokeWidth={1.5} />
          </g>
        )}
      />
    </PieChart>
  )
}
