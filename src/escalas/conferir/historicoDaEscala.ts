/*
 * Loads the shifts, absences and post movements needed to judge a schedule, either for a period or
 * for one person. For a period, the caller may pass a function that receives the movements and
 * returns the posts and people whose shifts matter; escopoDoHistorico can build that scope.
 * Absences are read as facts plus optional details, which are merged before being returned.
 */
import { onde, type Restricao } from '@nuvem/cliente/banco'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { AUSENCIAS, DETALHES_DAS_AUSENCIAS, juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import type { Lotacao, MovimentoDoPosto, Turno } from '../tipos'

export interface HistoricoDaEscala {
  turnos: Turno[]
  ocorrencias: Ausencia[]
  movimentos: MovimentoDoPosto[]
}

export interface EscopoDoHistorico {
  postoIds: readonly string[]
  funcionarioIds: readonly string[]
}

/** Uma ausência lançada num registro só alcança o período mesmo tendo começado antes dele. */
const DIAS_DA_AUSENCIA_MAIS_LONGA = 120

/**
 * Both ends are included, so the same day twice reads that single day.
 */
export const entreOsDias = (de: Dia, ate: Dia): Restricao[] => [onde('data', '>=', de), onde('data', '<=', ate)]
export const daPessoa = (funcionarioId: string): Restricao => onde('funcionarioId', '==', funcionarioId)

export const turnosDaPessoa = (funcionarioId: string, de: Dia, ate: Dia): Promise<Turno[]> =>
  lerUmaVez('turnos', daPessoa(funcionarioId), ...entreOsDias(de, ate))

/**
 * The reasons are optional: if reading them fails, a warning is logged and the facts go on alone.
 * A failure to read the facts still rejects the whole call.
 */
async function lerAusencias(comDetalhes: boolean, ...filtros: Restricao[]): Promise<Ausencia[]> {
  const semMotivos = (erro: unknown) => {
    console.warn('[escala] o motivo das ausências não pôde ser lido; seguem só os fatos:', erro)
    return null
  }
  const [fatos, detalhes] = await Promise.all([
    lerUmaVez<Ocorrencia>(AUSENCIAS, ...filtros),
    comDetalhes ? lerUmaVez<DetalheDaOcorrencia>(DETALHES_DAS_AUSENCIAS, ...filtros).catch(semMotivos) : null,
  ])
  return juntarAusenciaEDetalhe(fatos, detalhes)
}

/**
 * A shift can match by post and by person at once; the map keyed by id keeps a single copy of it.
 */
async function turnosDoEscopo({ postoIds, funcionarioIds }: EscopoDoHistorico, de: Dia, ate: Dia): Promise<Turno[]> {
  const periodo = entreOsDias(de, ate)
  const lidos = await Promise.all([
    lerComValores('turnos', 'postoId', postoIds, ...periodo),
    lerComValores('turnos', 'funcionarioId', funcionarioIds, ...periodo),
  ])
  return [...new Map(lidos.flat().map(turno => [turno.id, turno])).values()]
}

/** Sem `escolher`, vêm todos os turnos do período. */
export async function historicoDaEscalaNoPeriodo(
  de: Dia,
  ate: Dia,
  escolher?: ((movimentos: readonly MovimentoDoPosto[]) => EscopoDoHistorico) | null,
  comDetalhes = false,
): Promise<HistoricoDaEscala> {
  // Movements have a lower limit only, so those made after the last day come too.
  const desde = limitesDoPeriodo({ de, ate }).de
  // Kept as a promise because it is used twice: as a result, and as input to choose the scope.
  // Movements are thus read once, and the absences need not wait for them.
  const lendoMovimentos = lerUmaVez('postos_movimentos', onde('em', '>=', desde))
  const [movimentos, ausencias, turnos] = await Promise.all([
    lendoMovimentos,
    lerAusencias(comDetalhes, ...entreOsDias(somarDias(de, -DIAS_DA_AUSENCIA_MAIS_LONGA), ate)),
    escolher
      ? lendoMovimentos.then(lidos => turnosDoEscopo(escolher(lidos), de, ate))
      : lerUmaVez('turnos', ...entreOsDias(de, ate)),
  ])
  // The query started 120 days early, so absences already over before the first day are dropped
  // here. One that began 10 days earlier and ends on that first day stays; without dataFim, it
  // counts as lasting one day.
  const ocorrencias = ausencias.filter(({ data, dataFim = data }) => data >= de || dataFim >= de)
  return { turnos, ocorrencias, movimentos }
}

interface PedidoDeEscopo extends Partial<EscopoDoHistorico> {
  escalas: readonly Lotacao[]
  movimentos: readonly MovimentoDoPosto[]
}

/** Os postos pedidos, e quem é ou foi de algum deles. */
export function escopoDoHistorico({ postoIds = [], funcionarioIds = [], escalas, movimentos }: PedidoDeEscopo) {
  const postos = new Set(postoIds)
  const doPosto = (postoId: string | null | undefined) => !!postoId && postos.has(postoId)
  // Someone who has left the post still counts, because a movement qualifies if any of its three
  // post fields names a requested post.
  const passaram = [
    ...escalas.filter(({ postoId }) => doPosto(postoId)),
    ...movimentos.filter(m => [m.postoId, m.postoOrigemId, m.postoDestinoId].some(doPosto)),
  ]
  const pessoas = new Set([...funcionarioIds, ...passaram.map(({ funcionarioId }) => funcionarioId)])
  // Drops empty person ids, which a schedule or movement with nobody assigned would bring in.
  return { postoIds: [...postos], funcionarioIds: [...pessoas].filter(Boolean) } satisfies EscopoDoHistorico
}

export async function historicoDaPessoa(
  funcionarioId: string,
  de: Dia,
  ate: Dia,
  comDetalhes = false,
): Promise<HistoricoDaEscala> {
  // Only the shifts are limited by the dates. Absences and movements come for the person's whole
  // history, so callers must not expect them to be cut to the period.
  const [turnos, ocorrencias, movimentos] = await Promise.all([
    turnosDaPessoa(funcionarioId, de, ate),
    lerAusencias(comDetalhes, daPessoa(funcionarioId)),
    lerUmaVez('postos_movimentos', daPessoa(funcionarioId)),
  ])
  return { turnos, ocorrencias, movimentos }
}
