/*
 * Builds a check that tells whether a pair of exit and entry times marks a move between two posts.
 * The validity of the lotações is settled once, and the returned function compares each pair with
 * the expected hours.
 */
import type { Periodo } from '@/data/calendario/dias'
import { MS_POR_MINUTO } from '@/escalas/batidas/turnosDeBatidas'
import type { Lotacao } from '@/escalas/tipos'
import { lotacoesValendo } from '@/escalas/valendo/lotacoesValendo'
import { horasEsperadas } from '../../batidas/ondeBateu'

const PERTO_DA_TROCA_MIN = 60

/** Se quem saiu e voltou a estas horas acabava num posto e começava noutro. `lotacoes`: as da pessoa. */
export function leitorDaTrocaDePosto(
  lotacoes: readonly Lotacao[],
  periodo: Periodo,
): (saiu: number, entrou: number) => boolean {
  if (new Set(lotacoesValendo(lotacoes, periodo).map(({ postoId }) => postoId)).size < 2) return () => false
  // The limit is strict: 59 minutes apart is near, exactly 60 is not.
  const perto = (a: number, b: number) => Math.abs(a - b) < PERTO_DA_TROCA_MIN * MS_POR_MINUTO
  return (saiu, entrou) => {
    const horas = horasEsperadas({ lotacoes, turnos: [] }, entrou)
    const acabam = horas.filter(({ fim }) => perto(fim, saiu))
    return horas.some(
      ({ postoId, inicio }) =>
        perto(inicio, entrou) && acabam.some(antes => antes.postoId !== postoId && antes.fim <= inicio),
    )
  }
}
