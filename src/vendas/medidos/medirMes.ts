/*
 * Measures one month of operation: entries on time, shifts that had someone at the post, and
 * patrol rounds completed. `medidorDoMes` creates the counters and hands each to a function that
 * returns small tasks, one per employee, post or patrol; running a task adds to the shared
 * counter. The order of the tasks does not matter, but each must run exactly once, and all before
 * `resultado`. Nothing here reads or writes storage: callers supply the records and choose how to
 * pace the tasks.
 */
import type { Funcionario } from '@/cadastro/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasDoMes, type Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import type { Tolerancias } from '@/escalas/jornada/jornadaParaFrequencia'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import { apurarMedicao } from '@/faturamento/medir/apurarMedicao'
import { entradaQueConta } from '@/faturamento/medir/compararComPonto'
import type { PorqueConferir } from '@/faturamento/medir/podeTerSidoFeito'
import { montadorDeLinhas } from '@/ponto/frequencia/apurarFaltasDoMes'
import type { Ponto } from '@/ponto/tipos'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { aindaResponde } from '@/rondas/baseamento/janelas'
import { ehPontoBase, statusDasVoltas } from '@/rondas/programar/rondaProgramacao'
import type { Ronda } from '@/rondas/tipos'
import type { MesMedido } from '../propostas/tipos'

export interface RegistrosDoMes {
  competencia: Mes
  /** O último dia que já acabou. */
  ate: Dia
  /**
   * Passed in rather than read from the clock, so entries, rounds and the `calculadoEm` stamp
   * share one instant.
   */
  agora: Date
  funcionarios: readonly Funcionario[]
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  rondas: readonly Ronda[]
  execucoes: readonly RondaSemTrilha[]
  registros: RegistrosDoPonto
  /** As entradas, com o posto e o modo em que foram batidas. */
  entradas: readonly Ponto[]
  avulsos: readonly Turno[]
  dp: (FeriadosDoAmbiente & Tolerancias) | null
}

/**
 * `sim` is the part of `total` that went well. A total of 0 means nothing could be measured, not a
 * bad result.
 */
interface Contagem {
  sim: number
  total: number
}
type Tarefa = () => void

/** Uma entrada no horário é a que o relógio não chamou de atraso. O dia que o DP lançou, ou sem a entrada, não foi medido. */
function contarEntradas(mes: RegistrosDoMes, contagem: Contagem & { pessoas: number; soPeloRosto: boolean }): Tarefa[] {
  const { funcionarios, lotacoes, registros, dp, ate, competencia, agora } = mes
  // Built once, outside the tasks, so the month's shared preparation is not repeated per person.
  const linhaDe = montadorDeLinhas({
    ...registros,
    competencia,
    agora,
    funcionarios,
    escalas: lotacoes,
    calendarios: calendariosDosPostos(mes.postos, dp),
    tolerancias: { toleranciaAtrasoMin: dp?.toleranciaAtrasoMin, minutosParaFalta: dp?.minutosParaFalta },
  })
  const entradas = agruparPor(mes.entradas, ({ funcionarioId }) => funcionarioId)
  return funcionarios.map(pessoa => () => {
    const linha = linhaDe(pessoa)
    if (!linha || !('dias' in linha)) return
    const lancados = registros.ajustes.get(pessoa.id)?.map(({ data }) => data) ?? []
    const naoMedidos = new Set([...lancados, ...linha.semEntrada])
    const dias = linha.dias.filter(({ data }) => data <= ate && !naoMedidos.has(data))
    const noHorario = dias.filter(({ status }) => status === 'presente').length
    const atrasadas = dias.filter(({ status }) => status === 'atraso').length
    contagem.sim += noHorario
    // Only present and late days enter the total, so an absence does not lower punctuality: one
    // day on time, one late and one absent give 1 of 2.
    contagem.total += noHorario + atrasadas
    // Leaving here keeps people with no measured day out of `pessoas`, and keeps their entries
    // from affecting `soPeloRosto`.
    if (!(noHorario + atrasadas)) return
    contagem.pessoas++
    // One entry by another method clears the flag for the whole month; no task sets it back.
    if (entradas.get(pessoa.id)?.some(({ metodo }) => metodo !== 'facial')) contagem.soPeloRosto = false
  })
}

/**
 * The type admits undefined because most lookups may find no reason to check the shift. Undefined
 * is not in the set, so such a shift is measured.
 */
const NAO_SE_MEDE: ReadonlySet<PorqueConferir | undefined> = new Set([
  'antes-do-ponto',
  'presenca-sem-batida',
  'sem-entrada',
])

/** Sem horário na escala, ou sem batidas de quem veio, não há como saber se o turno teve gente: não se mede. */
function contarTurnos(mes: RegistrosDoMes, contagem: Contagem & { postos: number }): Tarefa[] {
  const { lotacoes, dp, ate, competencia } = mes
  const fichas = mapaPorId(mes.funcionarios)
  const daPessoa = agruparPor(lotacoes, ({ funcionarioId }) => funcionarioId)
  const doPosto = agruparPor(lotacoesVividas(lotacoes), ({ postoId }) => postoId)
  // An entry made as cover belongs to the post covered: with postoId 'p' and cobertura.postoId
  // 'q', it is grouped under 'q' alone.
  const entradas = agruparPor(mes.entradas, ({ cobertura, postoId }) => cobertura?.postoId ?? postoId)
  const avulsos = agruparPor(mes.avulsos, ({ postoId }) => postoId)
  return mes.postos.map(posto => () => {
    // The set removes repeats. Someone with two allocations at this post appears once, so the
    // lookup in `daPessoa` below brings in their allocations, at other posts too, a single time.
    const pessoas = new Set((doPosto.get(posto.id) ?? []).map(({ funcionarioId }) => funcionarioId))
    if (!pessoas.size) return
    const { comparacao, aConferir } = apurarMedicao(
      { competencia, postos: [{ postoId: posto.id }] },
      {
        postos: [posto],
        lotacoes: [...pessoas].flatMap(id => daPessoa.get(id) ?? []),
        pontos: entradas.get(posto.id) ?? [],
        avulsos: avulsos.get(posto.id),
        ferias: mes.registros.ferias,
        ocorrencias: mes.registros.ocorrencias,
        ajustes: mes.registros.ajustes,
        presencas: { batidas: mes.registros.pontos, lotacoes: daPessoa },
        feriados: dp,
        fichaDe: id => fichas.get(id),
      },
    )
    // The comparison covers the whole month, so shifts after `ate` are dropped; they would
    // otherwise count as uncovered before happening. `aConferir` is looked up by the shift object
    // itself, so copying the shifts before this filter would make the lookup miss and let
    // unmeasurable ones through.
    const turnos = comparacao
      .flatMap(({ turnos }) => turnos)
      .filter(turno => turno.data <= ate && turno.duvida !== 'sem-horario' && !NAO_SE_MEDE.has(aConferir.get(turno)))
    contagem.sim += turnos.filter(({ coberto }) => coberto).length
    contagem.total += turnos.length
    if (turnos.length) contagem.postos++
  })
}

/**
 * A round in any other state is still pending and stays out of the total.
 */
const ACABADAS: ReadonlySet<string> = new Set(['concluida', 'incompleta', 'perdida'])

function contarVoltas(mes: RegistrosDoMes, contagem: Contagem): Tarefa[] {
  const { ate, competencia, agora } = mes
  // The key joins patrol and day, as in 'r 2026-12-02', and must be built the same way in the
  // lookup below.
  const execucoes = agruparPor(mes.execucoes, ({ rondaId, data }) => `${rondaId} ${data}`)
  const dias = diasDoMes(competencia).filter(dia => dia <= ate)
  return mes.rondas
    .filter(ronda => aindaResponde(ronda) && !ehPontoBase(ronda))
    .map(ronda => () => {
      // A day without executions still goes through `statusDasVoltas`, with an empty list, so
      // rounds nobody made can count as lost. Two times a day over three days with one completed
      // give 1 of 6.
      const voltas = dias
        .flatMap(dia => statusDasVoltas(ronda, execucoes.get(`${ronda.id} ${dia}`) ?? [], dia, agora.getTime()))
        .filter(({ status }) => ACABADAS.has(status))
      contagem.sim += voltas.filter(({ status }) => status === 'concluida').length
      contagem.total += voltas.length
    })
}

/** A conta em pedaços, para quem não pode parar tudo enquanto ela corre; `resultado`, depois de todos. */
export function medidorDoMes(mes: RegistrosDoMes): { tarefas: Tarefa[]; resultado: () => MesMedido } {
  // `soPeloRosto` starts true and stays so when nobody was measured, so it has meaning only
  // alongside `pessoas`.
  const pontualidade = { sim: 0, total: 0, pessoas: 0, soPeloRosto: true }
  const cobertura = { sim: 0, total: 0, postos: 0 }
  const rondas = { sim: 0, total: 0 }
  const { competencia, ate, agora } = mes
  return {
    tarefas: [...contarEntradas(mes, pontualidade), ...contarTurnos(mes, cobertura), ...contarVoltas(mes, rondas)],
    // Returns the live counters, not copies. Called early, it gives partial figures that later
    // tasks would still change.
    resultado: () => ({
      id: competencia,
      competencia,
      medidoAte: ate,
      calculadoEm: agora.toISOString(),
      pontualidade,
      rondas,
      cobertura,
    }),
  }
}

/**
 * Callers build `entradas` through this filter, so it follows the same rule for a valid entry as
 * the billing comparison.
 */
export const entradasDoMes = (pontos: readonly Ponto[]): Ponto[] => pontos.filter(entradaQueConta)
