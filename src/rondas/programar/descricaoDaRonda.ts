/*
 * Turns a patrol's type, points, schedule and weekdays into the short Portuguese texts shown to
 * the user. Base points are described by their time windows and routes by their number of laps,
 * and temPrograma tells whether there is a schedule to describe.
 */
import { DIAS_DA_SEMANA_CURTOS, quantidadeComNome } from '@/data/calendario/textos'
import { estaLigada } from '../baseamento/janelas'
import type { Ronda } from '../tipos'
import { ehPontoBase } from './rondaProgramacao'

type Programada = Pick<Ronda, 'tipo' | 'horarios' | 'janelasBase' | 'diasSemana' | 'horaInicio' | 'horaFim'>

export function tipoComPontos({ tipo, checkpoints }: Pick<Ronda, 'tipo' | 'checkpoints'>): string {
  return ehPontoBase({ tipo })
    ? `Ponto base · ${quantidadeComNome(checkpoints.length, 'ponto', 'pontos')}`
    : `Percurso · ${quantidadeComNome(checkpoints.length, 'checkpoint', 'checkpoints')}`
}

function diasDaRonda({ diasSemana = [] }: Pick<Ronda, 'diasSemana'>): string {
  // No days chosen and all of them chosen mean the same.
  if (!diasSemana.length || diasSemana.length === DIAS_DA_SEMANA_CURTOS.length) return 'todos os dias'
  return diasSemana
    .toSorted()
    .map(dia => DIAS_DA_SEMANA_CURTOS[dia])
    .join(', ')
}

/** Sem isto, o telefone do posto não a mostra. */
export const temPrograma = (ronda: Pick<Ronda, 'tipo' | 'horarios' | 'janelasBase'>): boolean =>
  !!(ehPontoBase(ronda) ? ronda.janelasBase : ronda.horarios)?.length

export function programaDaRonda(ronda: Programada): string {
  const { horarios = [], janelasBase = [], horaInicio, horaFim } = ronda
  // Without a schedule it shows the general hours if both ends exist, or an empty string.
  if (!temPrograma(ronda)) return horaInicio && horaFim ? `${horaInicio}–${horaFim}` : ''
  // Windows that are switched off still satisfy temPrograma, so this list can end up empty; the
  // fallback text covers that.
  const ligadas = janelasBase.filter(estaLigada).map(({ inicio, fim }) => `${inicio}–${fim}`)
  const quando = ehPontoBase(ronda)
    ? ligadas.join(', ') || 'janelas desligadas'
    : `${quantidadeComNome(horarios.length, 'volta', 'voltas')} por dia`
  return `${quando} · ${diasDaRonda(ronda)}`
}
