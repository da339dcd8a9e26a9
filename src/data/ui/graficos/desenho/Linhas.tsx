/*
 * Draws one line per series on the same axes and spacing as the bar chart, both taken from
 * planoDasSeries. The tooltip receives a group's position from Recharts, so the label is looked up
 * in grupos.
 */
import { ComposedChart, Line, Tooltip } from 'recharts'
import { type PropsDasSeries, planoDasSeries } from './eixos'

export default function Linhas(props: PropsDasSeries) {
  const { grupos, series, naDica } = props
  // The slot also sets the dot size: from 14 px per group dots have radius 2, and below that 0.5,
  // so that crowded points don't hide the line.
  const { vaga, eixos, caixa } = planoDasSeries(props)
  return (
    <ComposedChart {...caixa}>
      {eixos}
      <Tooltip
        isAnimationActive={false}
        separator=": "
        labelFormatter={posicao => grupos[Number(posicao)]?.rotulo}
        formatter={valor => naDica(Number(valor))}
        wrapperClassName="rounded-md text-xs shadow-sm"
        itemStyle={{ color: 'var(--color-slate-700)', padding: 0 }}
      />
      {series.map(({ nome, cor }, i) => (
        <Line
          key={i}
          name={nome}
          dataKey={`valores.${i}`}
          stroke={cor}
          strokeWidth={2}
          dot={{ r: vaga >= 14 ? 2 : 0.5, fill: cor }}
          isAnimationActive={false}
        />
      ))}
    </ComposedChart>
  )
}
