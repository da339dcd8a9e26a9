import type { Ferias } from '@/afastamentos/tipos'
import type { Periodo } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { DETALHES_DAS_AUSENCIAS } from '@/data/gravacao/ausencias'
import { filtroDaPessoa } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import type { Turno } from '@/escalas/tipos'
import { buscarUmaVez } from '../lotes/leituras'

/** O que já se sabe dos dias do período. Quem não lê os motivos das ausências imprime só que elas existem. */
export async function lerDadosDasFolhas(periodo: Periodo, leMotivos: boolean, funcionarioId?: string) {
  const buscas = buscasDoPonto(periodo, funcionarioId)
  const [ausencias, detalhes, ferias, turnos] = await Promise.all([
    buscarUmaVez<Ausencia>(buscas.ocorrencias),
    leMotivos ? buscarUmaVez<Ausencia>({ ...buscas.ocorrencias, colecao: DETALHES_DAS_AUSENCIAS }) : [],
    buscarUmaVez<Ferias>(buscas.ferias),
    buscarUmaVez<Turno>({
      colecao: 'turnos',
      filtros: [...filtroDaPessoa(funcionarioId), ['data', '>=', periodo.de], ['data', '<=', periodo.ate]],
    }),
  ])
  const detalheDe = mapaPorId(detalhes)
  return {
    ocorrencias: ausencias.map(ausencia => ({ ...ausencia, motivo: detalheDe.get(ausencia.id)?.motivo })),
    ferias,
    turnos: turnos.filter(({ estado }) => estado && estado !== 'nao-publicado'),
  }
}
