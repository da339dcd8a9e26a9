import { somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import type { DiaDaEscala } from '@/escalas/valendo/diasDaEscala'
import type { PeriodoEmMs } from '@/escalas/valendo/servicosNosPostos'
import type { Batida } from '@/ponto/tipos'
import { depoisDaSaida } from '../../cliente/horasNoPosto'

const durante = ({ deMs, ateMs }: PeriodoEmMs, agora: number): boolean => deMs <= agora && agora < ateMs

function horasDoDia({ dia, tipo, entrada, saida, viraODia }: DiaDaEscala): PeriodoEmMs | null {
  if (tipo !== 'trabalha' || !entrada || !saida) return null
  const deMs = paraMs(`${dia}T${entrada}`)
  const ateMs = paraMs(`${viraODia ? somarDias(dia, 1) : dia}T${saida}`)
  return deMs !== null && ateMs !== null ? { deMs, ateMs } : null
}

/** O turno que está correndo, também o que começou ontem à noite, ou o segundo de quem dobra. */
export const turnoDeAgora = (dias: readonly DiaDaEscala[], agora: number): DiaDaEscala | undefined =>
  dias
    .flatMap(dia => [dia, ...(dia.outros ?? [])])
    .find(turno => {
      const horas = horasDoDia(turno)
      return horas && durante(horas, agora)
    })

/** O turno corre, e a pessoa não bateu a saída, ou bateu outra entrada depois dela. */
export function estaNoTurno(dias: readonly DiaDaEscala[], agora: number, batidas: readonly Batida[]): boolean {
  const turno = turnoDeAgora(dias, agora)
  const horas = turno && horasDoDia(turno)
  return !!horas && !depoisDaSaida(horas, batidas).some(trecho => durante(trecho, agora))
}
