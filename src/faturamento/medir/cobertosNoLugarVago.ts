import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type LinhaDeCobertura, quemSobraDasVagas } from '@/escalas/agenda/efetivo'
import { horasDoTurno } from '@/escalas/agenda/turno'
import type { Turno } from '@/escalas/tipos'
import { turnosDeReforco } from '@/escalas/valendo/reforcos'
import type { OQueSeSabe, PorqueConferir } from './podeTerSidoFeito'
import type { TurnoMedido } from './tipos'

/** Nestes já se diz que alguém pode ter vindo no lugar de quem faltou. */
const COM_ALGUEM: readonly (PorqueConferir | undefined)[] = [
  'presenca-sem-batida',
  'fora-da-tolerancia',
  'sem-entrada',
  'ronda-do-escalado',
]

const noDia = ({ postoId, data }: Pick<Turno, 'postoId' | 'data'>) => `${postoId} ${data}`

/**
 * Quantos turnos de um lugar que não é de ninguém da equipe tiveram gente. Não se sabe quem cobriu o lugar de quem: são as pessoas que
 * vieram, menos as que já contam no turno de quem faltou, e nunca mais do que os lugares vagos.
 */
export function cobertosNoLugarVago(
  medidos: readonly TurnoMedido[],
  aConferir: ReadonlyMap<TurnoMedido, PorqueConferir>,
  { deFora: avulsos, quemVeio }: Pick<OQueSeSabe, 'deFora' | 'quemVeio'>,
): (postoId: string, dia: Dia, pedidas: readonly LinhaDeCobertura[]) => number {
  const reforcos = new Set(turnosDeReforco(avulsos))
  const vieram = agruparPor(
    avulsos.filter(turno => !reforcos.has(turno) && quemVeio.doTurno(turno).length > 0),
    noDia,
  )
  const daEquipe = agruparPor(medidos, noDia)
  return (postoId, data, pedidas) => {
    const deFora = vieram.get(noDia({ postoId, data })) ?? []
    if (!deFora.length) return 0
    const turnos = daEquipe.get(noDia({ postoId, data })) ?? []
    const tiveramGente = turnos.filter(turno => turno.coberto || aConferir.has(turno))
    const esperados = new Set([...deFora.map(um => um.funcionarioId), ...turnos.map(um => um.escaladoId)])
    const noLugarDeOutro = tiveramGente.filter(
      turno =>
        (turno.coberto ? esperados.has(turno.cobertoPorId ?? '') : COM_ALGUEM.includes(aConferir.get(turno))) &&
        !quemVeio.doEscalado(turno).length,
    )
    const chegam = deFora.map(({ horario }) => ({ funcao: '', horaEntrada: horasDoTurno(horario).entrada }))
    const ocupam = tiveramGente.map(({ horario }) => ({ funcao: '', horaEntrada: horario }))
    const semLugar = quemSobraDasVagas(pedidas, [...ocupam, ...chegam]).filter(um => chegam.includes(um))
    return Math.max(0, Math.min(chegam.length - semLugar.length, deFora.length - noLugarDeOutro.length))
  }
}
