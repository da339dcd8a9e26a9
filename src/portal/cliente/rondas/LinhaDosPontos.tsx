/*
 * Draws the points of a round as a strip, with the time spent at each one. When there are stays,
 * the passages are derived from them and those in execucao are ignored; without stays, the ones in
 * execucao are used.
 */
import { FitaDePontos } from '@/rondas/acompanhar/FitaDePontos'
import { formatarMinutos } from '@/rondas/baseamento/vereditoDaJanela'
import type { PassagemRonda, PontoDeRonda } from '@/rondas/tipos'
import { type EstadaNoPonto, passagensDasEstadas } from './voltas'

interface Props {
  cps: readonly Pick<PontoDeRonda, 'id' | 'nome' | 'ordem'>[]
  execucao: { passagens?: readonly PassagemRonda[] }
  estadas?: readonly EstadaNoPonto[]
}

/**
 * Only the presence of a passage matters here, not what it contains.
 */
const dica = ({ nome }: { nome: string }, passagem?: unknown) =>
  `${nome}${passagem ? ' — verificado' : ' — ainda não verificado'}`

/** Os pontos de uma ronda, na ordem em que se verificaram, e os que faltam. */
export function LinhaDosPontos({ cps, execucao, estadas = [] }: Props) {
  const dasEstadas = passagensDasEstadas(cps, estadas)
  return (
    <FitaDePontos
      pontos={cps}
      passagens={estadas.length ? dasEstadas : (execucao.passagens ?? [])}
      dica={dica}
      tempos={new Map(dasEstadas.map(({ checkpointId, minutos }) => [checkpointId, formatarMinutos(minutos)]))}
    />
  )
}
