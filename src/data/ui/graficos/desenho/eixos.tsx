/*
 * Supplies the axes, grid and layout shared by the Recharts charts. Values become a range, the
 * range gives the grid lines, and the width of their formatted labels gives the left margin; what
 * remains is split into equal slots, one per group. planoDasSeries returns the slot, the finished
 * axes and the common chart props together, so that all three rest on the same measurements.
 */
import { CartesianGrid, ReferenceLine, XAxis, YAxis } from 'recharts'
import {
  CORPO_DO_EIXO,
  ESPACO_DO_ROTULO,
  type Faixa,
  faixaDosValores,
  gruposComRotulo,
  linhasDaGrade,
  margemDosRotulos,
} from '../medidas'

export interface GrupoDeValores {
  rotulo: string
  /** Um valor para cada série; nulo onde não há medida. */
  valores: readonly (number | null)[]
}

type Formatar = (valor: number) => string

export interface PropsDasSeries {
  grupos: readonly GrupoDeValores[]
  series: readonly { nome: string; cor: string }[]
  largura: number
  altura: number
  noEixo: Formatar
  naDica: Formatar
}

export const COR_DO_TEXTO = 'var(--color-slate-600)'

/**
 * Used both for the real axis width and for the slot calculation. Measuring differently in one of
 * them would shift labels and bars against each other.
 */
export const margemDoEixo = (faixa: Faixa, formatar: Formatar): number =>
  margemDosRotulos(linhasDaGrade(faixa).map(formatar))

export const EixoDosValores = ({ faixa, formatar }: { faixa: Faixa; formatar: Formatar }) => (
  <>
    <CartesianGrid vertical={false} stroke="var(--color-slate-200)" />
    <YAxis
      domain={[faixa.min, faixa.max]}
      ticks={linhasDaGrade(faixa)}
      interval={0}
      width={margemDoEixo(faixa, formatar)}
      axisLine={false}
      tickLine={false}
      tick={({ x, y, payload }) => (
        <text x={x} y={y} dy="0.35em" textAnchor="end" fontSize={CORPO_DO_EIXO} fill={COR_DO_TEXTO}>
          {formatar(payload.value)}
        </text>
      )}
    />
    <ReferenceLine y={0} stroke="var(--color-slate-400)" />
  </>
)

const FOLGA = 0.14
const MARGENS = { top: 14, right: 12, bottom: 0, left: 0 }

/** O que barras e linhas têm em comum: a caixa, a vaga de cada grupo e os dois eixos. */
export function planoDasSeries({ grupos, largura, altura, noEixo }: PropsDasSeries) {
  // A null counts as zero here only to find the range, which includes zero anyway; the data passed
  // to the chart keeps the null.
  const faixa = faixaDosValores(
    grupos.flatMap(({ valores }) => valores.map(valor => valor ?? 0)),
    FOLGA,
  )
  const vaga = (largura - margemDoEixo(faixa, noEixo) - MARGENS.right) / grupos.length
  // The axis still calls tick for every group because of interval 0; groups outside this set get
  // an empty text.
  const rotulados = new Set(gruposComRotulo(grupos.length, vaga))
  const eixos = (
    <>
      <EixoDosValores faixa={faixa} formatar={noEixo} />
      <XAxis
        scale="band"
        height={22}
        interval={0}
        axisLine={false}
        tickLine={false}
        tick={({ x, index }) => {
          // In a narrow slot a centred last label could run past the edge of the chart. It is
          // moved by half a slot and anchored at its end: with a slot of 30, the text ends 15 px
          // right of the centre.
          const aDireita = index === grupos.length - 1 && vaga < ESPACO_DO_ROTULO
          return (
            <text
              x={Number(x) + (aDireita ? vaga / 2 : 0)}
              y={altura - 6}
              textAnchor={aDireita ? 'end' : 'middle'}
              fontSize={CORPO_DO_EIXO}
              fill={COR_DO_TEXTO}
            >
              {rotulados.has(index) && grupos[index]?.rotulo}
            </text>
          )
        }}
      />
    </>
  )
  return {
    vaga,
    eixos,
    caixa: { data: grupos, width: largura, height: altura, margin: MARGENS, accessibilityLayer: false },
  }
}
