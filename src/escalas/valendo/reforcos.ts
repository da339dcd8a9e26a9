import { instanteDoDia } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { ANTES_DA_ENTRADA_MS } from '../agenda/entradaDoTurno'
import { fimDoTurno, idDoTurno, inicioDoTurno } from '../agenda/turno'
import type { Turno } from '../tipos'

/** Os de quem foi a mais a um posto, e os de quem ficou no lugar de um deles. */
export function turnosDeReforco(turnos: readonly Turno[]): Turno[] {
  const lugarDe = ({ postoId, data }: Turno, quem: string) => idDoTurno(postoId, data, quem)
  const achados = new Set<string>()
  const falta = (turno: Turno) =>
    !achados.has(lugarDe(turno, turno.funcionarioId)) &&
    (turno.cobre?.reforco || achados.has(lugarDe(turno, turno.cobre?.funcionarioId ?? '')))
  for (let novos = turnos.filter(falta); novos.length; novos = turnos.filter(falta))
    for (const turno of novos) achados.add(lugarDe(turno, turno.funcionarioId))
  return turnos.filter(turno => achados.has(lugarDe(turno, turno.funcionarioId)))
}

interface Entrada {
  funcionarioId: string
  postoId: string | null | undefined
  ms: number
}

/** Se quem entrou num posto o fez para um destes turnos. */
export function entrouNum(turnos: readonly Turno[]): (entrada: Entrada) => boolean {
  const doLugar = agruparPor(turnos, ({ postoId, funcionarioId }) => `${postoId} ${funcionarioId}`)
  return ({ funcionarioId, postoId, ms }) =>
    !!doLugar
      .get(`${postoId} ${funcionarioId}`)
      ?.some(
        turno =>
          ms >= (inicioDoTurno(turno) ?? instanteDoDia(turno.data, 0)) - ANTES_DA_ENTRADA_MS && ms < fimDoTurno(turno),
      )
}
