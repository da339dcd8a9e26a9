import { paraMs } from '@/data/calendario/fuso'
import type { CoberturaDoTurno, Turno } from '../../tipos'
import { inicioDoTurno } from '../turno'

type NoLugarDeAlguem = Turno & { cobre: CoberturaDoTurno & { funcionarioId: string } }

/** Com outra pessoa posta no lugar dela antes de o turno começar, já ninguém a esperava: a carteira venceu, ou avisou que não vinha. */
export const coberturasMarcadas = (turnos: readonly Turno[]): NoLugarDeAlguem[] =>
  turnos.filter(
    (turno): turno is NoLugarDeAlguem =>
      !!turno.cobre?.funcionarioId &&
      turno.estado !== 'recusado' &&
      (paraMs(turno.publicadoEm) ?? Infinity) < (inicioDoTurno(turno) ?? 0),
  )
