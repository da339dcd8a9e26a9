/*
 * Draws a waterfall chart in which each step starts where the running sum stood and totals rise
 * from zero. The segments come first, since the value range depends on them; the range sets the
 * axis margin, the margin sets the slot per step, and the slot decides how labels and values are
 * written. BarraDoPasso then draws each segment with its value and a dashed link to the previous
 * bar.
 */
import { Bar, BarChart, type BarShapeProps, XAxis } from 'recharts'
import { formatarCentavos, formatarCentavosCurto, formatarCentavosMinimo } from '../../../texto/dinheiro'
import { noIntervalo } from '../../../texto/numeros'
import {
  CORPO_DO_ROTULO,
  type PassoDaCascata,
  rotulosDaCascata,
  type TrechoDaCascata,
  trechosDaCascata,
  VIRADA_EM_GRAUS,
} from '../cascata'
import { faixaDosValores, larguraDoTexto } from '../medidas'
import { PALETA_FINANCEIRA } from '../paleta'
import { COR_DO_TEXTO, EixoDosValores, margemDoEixo } from './eixos'

interface Props {
  passos: readonly PassoDaCascata[]
  largura: number
  altura: number
}

const FOLGA = 0.16
const MARGENS = { top: 16, right: 10, bottom: 0, left: 0 }

function corDoPasso({ tipo, valorCentavos }: PassoDaCascata): string {
  if (tipo === 'entrada') return PALETA_FINANCEIRA.receita
  // Whatever isn't an entrada or a non-negative total takes the expense colour, including a total
  // below zero and any unknown tipo.
  return tipo === 'total' && valorCentavos >= 0 ? PALETA_FINANCEIRA.resultado : PALETA_FINANCEIRA.gasto
}

function valorQueCabe(centavos: number, vaga: number, barra: number) {
  const corpo = barra >= 26 ? 9.5 : 8.5
  // Tries the short form, then the minimal one, and keeps the first that leaves 3 px free. Bars
  // under 18 px offer no candidates, so texto is undefined and nothing is written; the amount can
  // still be read in the tooltip.
  const textos = barra >= 18 ? [formatarCentavosCurto(centavos), formatarCentavosMinimo(centavos)] : []
  return { corpo, texto: textos.find(texto => larguraDoTexto(texto, corpo) <= vaga - 3) }
}

/**
 * A pair as the data value makes Recharts draw a floating bar between both ends instead of one
 * from zero.
 */
const pontasDe = ({ de, ate }: TrechoDaCascata) => [de, ate]

export default function Cascata({ passos, largura, altura }: Props) {
  const trechos = trechosDaCascata(passos)
  // Uses both ends of each segment, because the running sum can climb higher than any single
  // amount: 1000 followed by 500 needs room for 1500.
  const faixa = faixaDosValores(trechos.flatMap(pontasDe), FOLGA)
  // The same margin function sizes the axis, so this slot matches the real distance between bars.
  // BarraDoPasso relies on that to find the previous bar.
  const vaga = (largura - margemDoEixo(faixa, formatarCentavosCurto) - MARGENS.right) / passos.length
  const rotulos = rotulosDaCascata(passos, vaga)
  // Top of the label strip. Turned labels need a taller strip, which pushes this line up and
  // leaves less height for the bars.
  const base = altura - rotulos.altura
  return (
    <BarChart
      data={trechos}
      width={largura}
      height={altura}
      margin={MARGENS}
      barSize={noIntervalo(vaga * 0.62, 6, 48)}
      accessibilityLayer={false}
    >
      <EixoDosValores faixa={faixa} formatar={formatarCentavosCurto} />
      <XAxis
        height={rotulos.altura}
        interval={0}
        axisLine={false}
        tickLine={false}
        tick={({ x, index }) => (
          <text
            textAnchor={rotulos.virados ? 'end' : 'middle'}
            transform={
              rotulos.virados
                ? `translate(${Number(x) + 4} ${base + 12}) rotate(-${VIRADA_EM_GRAUS})`
                : `translate(${x} ${base + 16})`
            }
            fontSize={CORPO_DO_ROTULO}
            fill={COR_DO_TEXTO}
          >
            {rotulos.comRotulo.has(index) && rotulos.textos[index]}
          </text>
        )}
      />
      <Bar
        dataKey={pontasDe}
        isAnimationActive={false}
        shape={(forma: BarShapeProps) => <BarraDoPasso forma={forma} vaga={vaga} />}
      />
    </BarChart>
  )
}

function BarraDoPasso({
  forma: { x, y, width, height, index, payload },
  vaga,
}: {
  forma: BarShapeProps
  vaga: number
}) {
  const { passo } = payload as TrechoDaCascata
  // The end at de. For a step from 1000 down to 700 the height is negative and partida is the
  // upper edge; for a rise it is the lower one. The dashed link runs at this height from the
  // previous bar's right edge, x + width - vaga, to this bar; totals have none because they start
  // at zero.
  const partida = y + height
  const topo = Math.min(y, partida)
  const { texto, corpo } = valorQueCabe(passo.valorCentavos, vaga, width)
  return (
    <g className="hover:opacity-80">
      {index > 0 && passo.tipo !== 'total' && (
        <line
          x1={x + width - vaga}
          x2={x}
          y1={partida}
          y2={partida}
          strokeDasharray="3 3"
          className="stroke-slate-400"
        />
      )}
      <rect
        x={x}
        y={topo}
        width={width}
        height={Math.max(2, Math.abs(height))}
        rx={2}
        fill={corDoPasso(passo)}
        opacity={passo.tipo === 'total' ? 1 : 0.85}
      >
        <title>{`${passo.rotulo}: ${formatarCentavos(passo.valorCentavos)}`}</title>
      </rect>
      {texto && (
        <text
          x={x + width / 2}
          y={topo - 4}
          textAnchor="middle"
          fontSize={corpo}
          className={passo.valorCentavos < 0 ? 'fill-red-700' : 'fill-slate-700'}
        >
          {texto}
        </text>
      )}
    </g>
  )
}
