/*
 * Fetches absences, their reasons, vacations and shifts for a period in parallel, so a failure in
 * one read rejects the whole call. Reasons come from a separate read and are joined to the
 * absences by id, while shifts with no state or marked 'nao-publicado' are dropped.
 */
import type { Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { DETALHES_DAS_AUSENCIAS } from '@/data/gravacao/ausencias'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { filtroDaPessoa } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'

/** O que já se sabe dos dias do período. Quem não lê os motivos das ausências imprime só que elas existem. */
export async function lerDadosDasFolhas(periodo: Periodo, leMotivos: boolean, funcionarioId?: string) {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  const [ausencias, detalhes, ferias, turnos] = await Promise.all([
    lerNaPagina<Ausencia>('ocorrencias_do_ponto', ...buscas.ocorrencias.filtros),
    leMotivos ? lerNaPagina<Ausencia>(DETALHES_DAS_AUSENCIAS, ...buscas.ocorrencias.filtros) : [],
    lerNaPagina('ferias', ...buscas.ferias.filtros),
    lerNaPagina('turnos', ...filtroDaPessoa(funcionarioId), ['data', '>=', periodo.de], ['data', '<=', periodo.ate]),
  ])
  // Without leMotivos this map is empty, so every absence keeps its row but gets motivo undefined,
  // even if the row carried one.
  const detalheDe = mapaPorId(detalhes)
  return {
    ocorrencias: ausencias.map(ausencia => ({ ...ausencia, motivo: detalheDe.get(ausencia.id)?.motivo })),
    ferias,
    turnos: turnos.filter(({ estado }) => estado && estado !== 'nao-publicado'),
  }
}
