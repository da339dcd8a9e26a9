import type { Dia } from '@/data/calendario/dias'
import { ehPontoBase, statusDasVoltas } from '../../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../../tipos'
import { aindaResponde, instanteDaHora } from '../janelas'

export interface VoltaNoRelatorio {
  hora: string
  exec?: ExecucaoRonda
  /** Ainda se pode fazer. */
  futura: boolean
  inicioMs: number
}

/** Os horários de um dia, cada um com a volta que o quadro da operação lhe dá: os dois têm de dizer o mesmo ao cliente. */
export function voltasDoDiaNoRelatorio(
  ronda: Ronda,
  dataISO: Dia,
  execucoes: readonly ExecucaoRonda[],
  agoraMs: number,
): VoltaNoRelatorio[] {
  if (ehPontoBase(ronda)) return []
  const porId = new Map(execucoes.map(execucao => [execucao.id, execucao]))
  return statusDasVoltas(ronda, execucoes, dataISO, agoraMs)
    .map(({ hora, status, execId }) => ({
      hora,
      exec: porId.get(execId ?? ''),
      futura: status === 'futura' || status === 'aguardando',
      inicioMs: instanteDaHora(dataISO, hora),
    }))
    .filter(({ exec }) => exec || aindaResponde(ronda))
}
