/*
 * Builds the demo shifts of the person who signs in as the employee. It looks for that person's
 * active posting among the 'escalas' documents generated so far, walks the days after today, and
 * turns the first working ones into published 'turnos'. Without such a posting it yields nothing.
 */
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { idDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Turno } from '@/escalas/tipos'

const QUANTOS = 3

/** Os próximos turnos de quem entra como colaborador já saíram, e esperam a resposta dele. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas/agenda'],
  gerar(hoje, acervo) {
    const lotacao = acervo<Lotacao>('escalas').find(
      ({ funcionarioId, status }) => funcionarioId === QUEM_ENTRA.colaborador.funcionarioId && status === 'Ativo',
    )
    if (!lotacao) return []
    const { postoId, funcionarioId, funcionarioNome, horaEntrada, horaSaida, diasFolga } = lotacao
    const trabalha = (dia: Dia) => !diasFolga?.includes(diaDaSemana(dia))
    // Nine candidate days, today + 1 to today + 9, leave room to drop days off: with two days off
    // a week, at least five survive and the slice keeps the first three.
    return Array.from({ length: QUANTOS * 3 }, (_, i) => somarDias(hoje, i + 1))
      .filter(trabalha)
      .slice(0, QUANTOS)
      .map(data =>
        documento('turnos', {
          id: idDoTurno(postoId, data, funcionarioId),
          postoId,
          funcionarioId,
          funcionarioNome,
          data,
          horario: `${horaEntrada}–${horaSaida}`,
          estado: 'publicado',
          publicadoEm: paraISO(`${somarDias(hoje, -1)}T17:00`),
        } satisfies Turno),
      )
  },
}
