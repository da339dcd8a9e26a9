/*
 * Lays out the blocks of one screen in a container whose measured width, together with the given
 * height and row count, sets the size of the cells. Quiet blocks give up their space: the others
 * grow into the gaps, while the quiet ones stay mounted but invisible.
 */
import { useMemo } from 'react'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { useEmpresaDaPeca } from '../inicio/CelulaDoCartao'
import { fundoDoLayout, preencherBuracos } from '../quadro/grade/gradeDaTv'
import { type MetricasDaGrade, metricasDaGrade } from '../quadro/grade/metricas'
import type { PosicaoNaParede, TelaDoPainelTv } from '../quadro/tipos'
import { BlocoDaTv } from './BlocoDaTv'

/**
 * There is one gap fewer than rows: 4 rows of 100 px with gaps of 10 px take 430 px.
 */
export const alturaDasLinhas = (linhas: number, { alturaLinhaPx, vaoPx }: MetricasDaGrade): number =>
  linhas * alturaLinhaPx + (linhas - 1) * vaoPx

interface PropsDoBloco {
  peca: PosicaoNaParede
  metricas: MetricasDaGrade
  quieto: boolean
}

/** O quieto continua ligado, fora da vista: é assim que ele sabe quando tem o que dizer. */
const BlocoDaGrade = ({ peca, metricas, quieto }: PropsDoBloco) => (
  <BlocoDaTv
    peca={peca}
    metricas={metricas}
    empresa={useEmpresaDaPeca(peca.id)}
    className={quieto ? 'pointer-events-none invisible' : undefined}
  />
)

interface Props {
  tela: Pick<TelaDoPainelTv, 'layout' | 'linhas'>
  altura: number
  quietos: readonly string[]
}

export function GradeDaTv({ tela: { layout, linhas }, altura, quietos }: Props) {
  // The width is 0 until the container is measured, and no block is mounted before that.
  const [caixa, largura] = useLarguraDoConteiner()
  const metricas = metricasDaGrade(largura, altura, linhas)
  // A block missing from this map is treated as quiet and keeps its original position. Its key
  // does not change, so going quiet and returning does not remount the card.
  const crescidas = useMemo(
    () => new Map(preencherBuracos(layout, quietos).map(peca => [peca.id, peca])),
    [layout, quietos],
  )
  return (
    <div
      ref={caixa}
      data-grade-do-painel
      className="relative"
      style={{ height: alturaDasLinhas(Math.max(linhas, fundoDoLayout(layout)), metricas) }}
    >
      {largura > 0 &&
        layout.map(peca => (
          <BlocoDaGrade
            key={peca.id}
            peca={crescidas.get(peca.id) ?? peca}
            metricas={metricas}
            quieto={!crescidas.has(peca.id)}
          />
        ))}
    </div>
  )
}
