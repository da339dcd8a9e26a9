/*
 * Paints faint column bands and dashed lines between rows behind the blocks, in a layer that
 * ignores the pointer. clara picks black for a light wall and white for a dark one, and forte
 * raises the opacity.
 */
import { colunasDaGrade } from '../../quadro/grade/gradeDaTv'
import type { MetricasDaGrade } from '../../quadro/grade/metricas'
import { alturaDasLinhas } from '../GradeDaTv'

interface Props {
  metricas: MetricasDaGrade
  /**
   * Sets how many rows get dividing lines; the height of the column bands follows linhasDaTela
   * instead, so the two may differ.
   */
  linhasRiscadas: number
  linhasDaTela: number
  forte: boolean
  clara: boolean
}

/** As colunas e as linhas, por trás dos blocos. */
export function GradeDeFundo({ metricas, linhasRiscadas, linhasDaTela, forte, clara }: Props) {
  // Each dashed line falls in the middle of a gap: with rows of 100 and gaps of 10, the first sits
  // at 110 - 5 = 105, between 100 and 110. Four rows need three lines, and zero rows give none.
  const { larguraColunaPx, alturaLinhaPx, vaoPx } = metricas
  const cor = clara ? '#000000' : '#ffffff'
  return (
    <div aria-hidden className="pointer-events-none absolute inset-0">
      {Array.from({ length: colunasDaGrade }, (_, coluna) => (
        <span
          key={coluna}
          className="absolute top-0"
          style={{
            left: coluna * (larguraColunaPx + vaoPx),
            width: larguraColunaPx,
            height: alturaDasLinhas(linhasDaTela, metricas),
            backgroundColor: cor,
            opacity: forte ? 0.06 : 0.025,
          }}
        />
      ))}
      {Array.from({ length: Math.max(0, linhasRiscadas - 1) }, (_, linha) => (
        <span
          key={linha}
          className="absolute inset-x-0 border-t border-dashed"
          style={{
            top: (linha + 1) * (alturaLinhaPx + vaoPx) - vaoPx / 2,
            borderColor: cor,
            opacity: forte ? 0.18 : 0.06,
          }}
        />
      ))}
    </div>
  )
}
