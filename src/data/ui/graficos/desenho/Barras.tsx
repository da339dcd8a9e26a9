/*
 * Draws grouped vertical bars, one per series in each group, on the axes and spacing that
 * planoDasSeries works out. Recharts supplies the geometry of each bar, and desenhar turns it into
 * a rectangle with a tooltip and, where there is room, the value.
 */
import { Bar, BarChart, type BarShapeProps } from 'recharts'
import { noIntervalo } from '../../../texto/numeros'
import { larguraDoTexto } from '../medidas'
import { type GrupoDeValores, type PropsDasSeries, planoDasSeries } from './eixos'

const CORPO_DO_VALOR = 9.5

export default function Barras(props: PropsDasSeries) {
  const { grupos, series, noEixo, naDica } = props
  const { vaga, eixos, caixa } = planoDasSeries(props)
  // The series share 72% of the group's slot. With a slot of 60 and two series each bar is 21.6
  // wide, just under the 22 needed for written values.
  const barra = noIntervalo((vaga * 0.72) / series.length, 2, 34)
  const comValores = grupos.length <= 14 && barra >= 22

  function desenhar(serie: number, { x, y, width, height, fill, payload }: BarShapeProps) {
    const { rotulo, valores } = payload as GrupoDeValores
    // A missing measure is drawn like zero, with no height and no text.
    const valor = valores[serie] ?? 0
    // Tiny non-zero values keep 1.5 px so they don't vanish.
    const tamanho = valor === 0 ? 0 : Math.max(1.5, Math.abs(height))
    // Recharts gives negative bars a negative height measured from the value's end, so y + height
    // is the zero line for either sign.
    const zero = y + height
    const texto = noEixo(valor)
    return (
      <g className="hover:opacity-80">
        <rect
          x={x + 1}
          y={valor < 0 ? zero : zero - tamanho}
          width={Math.max(1, width - 2)}
          height={tamanho}
          rx={Math.min(3, tamanho / 2)}
          fill={fill}
        >
          <title>{`${rotulo} · ${series[serie]?.nome}: ${naDica(valor)}`}</title>
        </rect>
        {comValores && valor !== 0 && larguraDoTexto(texto, CORPO_DO_VALOR) <= barra + 6 && (
          <text
            x={x + width / 2}
            y={valor < 0 ? zero + tamanho + 11 : zero - tamanho - 4}
            textAnchor="middle"
            fontSize={CORPO_DO_VALOR}
            className={valor < 0 ? 'fill-red-700' : 'fill-slate-700'}
          >
            {texto}
          </text>
        )}
      </g>
    )
  }

  return (
    <BarChart {...caixa} barSize={barra} barGap={0}>
      {eixos}
      {series.map(({ cor }, i) => (
        <Bar
          key={i}
          dataKey={`valores.${i}`}
          fill={cor}
          isAnimationActive={false}
          shape={(forma: BarShapeProps) => desenhar(i, forma)}
        />
      ))}
    </BarChart>
  )
}
