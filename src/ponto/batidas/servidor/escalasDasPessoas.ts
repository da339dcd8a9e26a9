/*
 * Reads in one go the schedules of several people around a period and returns a lookup by person,
 * along with the posts involved. Allocations and shifts come first, because they tell which posts
 * to fetch, and the posts in turn give the working hours that every schedule shares.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type Periodo, somarDias } from '@/data/calendario/dias'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import type { EscalaDaPessoa } from '../ondeBateu'

/** A escala de cada uma destas pessoas, para dizer em que posto bateu nestes dias. */
export async function lerEscalasDasPessoas(
  banco: Banco,
  raiz: string,
  ids: readonly string[],
  { de, ate }: Periodo,
): Promise<{ escalaDe: (funcionarioId: string) => EscalaDaPessoa; postos: readonly Posto[] }> {
  const delas: Filtro = ['funcionarioId', 'in', [...new Set(ids)]]
  // One day of slack on each side, for shifts that cross midnight: asking for 2026-08-11 reads
  // shifts from 08-10 to 08-12. Allocations are not cut by date.
  const emVolta: Filtro[] = [
    ['data', '>=', somarDias(de, -1)],
    ['data', '<=', somarDias(ate, 1)],
  ]
  const [lotacoes, turnos, config] = await Promise.all([
    banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [delas] }),
    banco.buscar<Turno>(`${raiz}/turnos`, { filtros: [delas, ...emVolta] }),
    banco.ler<FeriadosDoAmbiente & object>(`${raiz}/config/dp`),
  ])
  // Também aqueles de que já saíram.
  const seus = [...lotacoesVividas(lotacoes), ...turnos].flatMap(({ postoId }) => postoId || [])
  const postos = await banco.buscar<Posto>(`${raiz}/postos`, { filtros: [[CAMPO_ID, 'in', [...new Set(seus)]]] })
  const expedientes = expedientesDosPostos({ postos, config })
  const [lotacoesDe, turnosDe] = [porPessoa(lotacoes), porPessoa(turnos)]
  // Someone with no records gets empty lists rather than undefined, so callers can go through them
  // directly.
  const escalaDe = (id: string) => ({ lotacoes: lotacoesDe.get(id) ?? [], turnos: turnosDe.get(id) ?? [], expedientes })
  return { escalaDe, postos }
}
