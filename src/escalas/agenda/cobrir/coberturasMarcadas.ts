import { paraMs } from '@/data/calendario/fuso'
import { minutosCobertos } from '../../jornada/ausenciasPorDia'
import type { CoberturaDoTurno, Turno } from '../../tipos'
import { fimDoTurno, horasDoTurno, inicioDoTurno, MS_POR_MINUTO } from '../turno'

type NoLugarDeAlguem = Turno & { cobre: CoberturaDoTurno & { funcionarioId: string } }

/** Com outra pessoa posta no lugar dela antes de o turno começar, já ninguém a esperava: a carteira venceu, ou avisou que não vinha. */
export const coberturasMarcadas = (turnos: readonly Turno[]): NoLugarDeAlguem[] =>
  turnos.filter(
    (turno): turno is NoLugarDeAlguem =>
      !!turno.cobre?.funcionarioId &&
      turno.estado !== 'recusado' &&
      (paraMs(turno.publicadoEm) ?? Infinity) < (inicioDoTurno(turno) ?? 0),
  )

/** Dos turnos de um posto num dia, os de quem está no lugar dela; de quem se chamou e também não vem, os de quem o cobre a ele. */
export function noLugarDe(
  funcionarioId: string,
  doDia: readonly Turno[],
  vem: (turno: Turno) => boolean,
): readonly Turno[] {
  return doDia
    .filter(({ cobre }) => cobre?.funcionarioId === funcionarioId)
    .flatMap(turno => {
      const outros = doDia.filter(outro => outro !== turno)
      return vem(turno) ? turno : noLugarDe(turno.funcionarioId, outros, vem)
    })
}

const emMinutos = (turno: Pick<Turno, 'data' | 'horario'>) =>
  [(inicioDoTurno(turno) ?? 0) / MS_POR_MINUTO, fimDoTurno(turno) / MS_POR_MINUTO] as const

/** Se os outros lhe tomam as horas todas: quem cobre só uma parte deixa-lhe o resto. */
export function tomamOTurno(noLugarDela: readonly Turno[], turno: Pick<Turno, 'data' | 'horario'>): boolean {
  if (!noLugarDela.length) return false
  const { entrada, saida } = horasDoTurno(turno.horario)
  if (!entrada || !saida) return true
  const [de, ate] = emMinutos(turno)
  return minutosCobertos(noLugarDela.map(emMinutos), [de, ate]) >= ate - de
}
