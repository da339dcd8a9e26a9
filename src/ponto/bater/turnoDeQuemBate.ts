import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { MS_POR_HORA } from '@/escalas/agenda/turno'
import { ehEntrada } from '@/escalas/batidas/tiposDeBatida'
import {
  acabaADobra,
  agruparTurnos,
  instanteDaBatida,
  MARGEM_DA_DOBRA_MIN,
  MS_POR_MINUTO,
  TETO_TURNO_PADRAO_MIN,
} from '@/escalas/batidas/turnosDeBatidas'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { lotacaoValiaEm } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import type { NomesDosBotoes } from '../aparencia/nomesDosBotoes'
import { type EscalaDaPessoa, type HorasNoPosto, horasEsperadas, MARGEM_DA_ESCALA_MS } from '../batidas/ondeBateu'
import { tetoDoTurno } from '../frequencia/apurarMes'
import { nomeDaBatida } from '../frequencia/nomesDasBatidas'
import { type EstadoDoTurno, turnoAberto } from '../frequencia/turnoAberto'
import type { Ponto, TipoDeBatida } from '../tipos'

export interface TurnoDeQuemBate extends EstadoDoTurno {
  /** A que abriu o turno: ele acaba no posto em que começou, ainda que a pessoa já seja de outro. */
  entrada?: Ponto
  /** Como a empresa chama esta batida, a esta hora. */
  nomeDe: (tipo: TipoDeBatida) => string
}

/** Até onde o relógio de outro aparelho pode estar adiantado. */
const ADIANTAMENTO_MS = 15 * 60_000

/** Vale o da lotação mais longa, para que um plantão de 24 horas não perca a saída. */
export function tetoDaPessoa(lotacoes: readonly Lotacao[], ms: number): number {
  const mes = diaNoFuso(ms).slice(0, 7)
  return Math.max(TETO_TURNO_PADRAO_MIN, ...(mes ? lotacoes.map(lotacao => tetoDoTurno(lotacao, mes)) : []))
}

/** `lotacoes`: as ativas da pessoa. */
export function turnoDeQuemBate(
  batidas: readonly Ponto[],
  lotacoes: readonly Lotacao[],
  agora: number,
  nomes?: NomesDosBotoes,
  tetoTurnoMin = tetoDaPessoa(lotacoes, agora),
): TurnoDeQuemBate {
  // Uma batida com data no futuro passaria pelo último turno, e a pessoa não bateria até esse dia chegar.
  const feitas = batidas.filter(batida => instanteDaBatida(batida) <= agora + ADIANTAMENTO_MS)
  const turno = turnoAberto(feitas, agora, tetoTurnoMin)
  const desde = turno.feitos.get('Entrada')
  const entrada = desde ? feitas.find(({ tipo, data }) => data === desde && ehEntrada(tipo)) : undefined
  return {
    ...turno,
    entrada,
    nomeDe: tipo => nomeDaBatida(tipo, agora, paraMs(turno.feitos.get('Saída Almoço')), nomes),
  }
}

/** Quanto antes, ou depois, do começo da jornada quem chega ainda vem começá-la. */
const PERTO_DO_COMECO_MS = 2 * MS_POR_HORA

/** A jornada de quem não bateu a entrada, e pode estar a sair. Quem começa outra por esta altura, entra. */
function jornadaSemEntrada(
  horas: readonly HorasNoPosto[],
  batidas: readonly Ponto[],
  agora: number,
): HorasNoPosto | undefined {
  const bateuDesde = (inicio: number) =>
    batidas.some(b => !b.desconsiderada && instanteDaBatida(b) > inicio && instanteDaBatida(b) <= agora)
  const jornada = horas.find(
    ({ inicio, fim }) => agora > (inicio + fim) / 2 && agora < fim + MARGEM_DA_ESCALA_MS && !bateuDesde(inicio),
  )
  const comecaOutra = jornada && horas.some(({ inicio }) => Math.abs(inicio - agora) <= Math.abs(jornada.fim - agora))
  return comecaOutra ? undefined : jornada
}

const jornadaDaEntrada = (horas: readonly HorasNoPosto[], entrada: number): HorasNoPosto | undefined =>
  horas
    .filter(({ inicio }) => inicio <= entrada + MARGEM_DA_ESCALA_MS)
    .sort((a, b) => Math.abs(a.inicio - entrada) - Math.abs(b.inicio - entrada))[0]

/** Quem dobra o plantão sai dele à hora publicada, ainda que a jornada da lotação seja mais curta. */
function tetoComOPublicado(horas: readonly HorasNoPosto[], lotacoes: readonly Lotacao[], agora: number): number {
  const emCurso = horas.filter(({ fim }) => agora <= fim + MARGEM_DA_DOBRA_MIN * MS_POR_MINUTO)
  const minutos = emCurso.flatMap(({ inicio, fim }) => (inicio < agora ? (fim - inicio) / MS_POR_MINUTO : []))
  return Math.max(tetoDaPessoa(lotacoes, agora), ...minutos.map(duracao => duracao + MARGEM_DA_DOBRA_MIN))
}

/** Quem faz menos horas não fica até de manhã: chega ao dia seguinte, e esqueceu a saída. */
const PLANTAO_MAIS_CURTO_MS = 11 * MS_POR_HORA

/** Hoje trabalha-se, e não se sabe a que horas: pode ser agora que a pessoa chega. */
const semHorasDeHoje = ({ lotacoes, turnos }: EscalaDaPessoa, hoje: Dia): boolean =>
  !turnos.some(({ data }) => data === hoje) &&
  lotacoes.some(
    lotacao =>
      lotacaoValiaEm(lotacao, hoje) && !jornadaNaData(lotacao, hoje).horaEntrada && !folgaNaData(lotacao, hoje),
  )

/** De quem não foi rendido, ficou também a noite, e sai à hora a que entrou. */
function dobrouOPlantao(
  horas: readonly HorasNoPosto[],
  batidas: readonly Ponto[],
  escala: EscalaDaPessoa,
  agora: number,
): boolean {
  const feitas = batidas.filter(batida => instanteDaBatida(batida) <= agora)
  const { marks: [primeira] = [], aberto } = agruparTurnos(feitas).at(-1) ?? {}
  if (!aberto || !primeira || !ehEntrada(primeira.tipo)) return false
  const entrada = instanteDaBatida(primeira)
  const jornada = jornadaDaEntrada(horas, entrada)
  return (
    acabaADobra((agora - entrada) / MS_POR_MINUTO) &&
    !!jornada &&
    jornada.fim - jornada.inicio >= PLANTAO_MAIS_CURTO_MS &&
    !horas.some(({ inicio }) => Math.abs(inicio - agora) <= PERTO_DO_COMECO_MS) &&
    !semHorasDeHoje(escala, diaNoFuso(agora))
  )
}

/** Antes disto, quem não bateu a entrada mais depressa vem do médico do que sai. */
const SAI_MAIS_CEDO_MS = 2 * MS_POR_HORA

/** Já ninguém sai para almoçar. */
const PERTO_DO_FIM_MS = MS_POR_HORA

/** De quem não bateu a saída, e chega para a jornada seguinte. */
function faltouASaida(horas: readonly HorasNoPosto[], entrada: number, agora: number): boolean {
  const jornada = jornadaDaEntrada(horas, entrada)
  return (
    !!jornada &&
    agora > jornada.fim + MARGEM_DA_ESCALA_MS &&
    horas.some(({ inicio }) => inicio > entrada && Math.abs(inicio - agora) <= PERTO_DO_COMECO_MS)
  )
}

/** Nenhum almoço dura mais (CLT, art. 71): quem saiu há mais tempo esqueceu a volta. */
const ALMOCO_MAIS_LONGO_MS = 2 * MS_POR_HORA

function faltouAVolta({ feitos }: TurnoDeQuemBate, agora: number): boolean {
  const saiu = paraMs(feitos.get('Saída Almoço'))
  return saiu !== null && !feitos.has('Retorno Almoço') && agora - saiu > ALMOCO_MAIS_LONGO_MS
}

/**
 * O mesmo, para quem vai escolher a batida. Uma que se esqueceu não pode levar às seguintes: sem isto, a saída se bateria como entrada, e
 * a noite passaria por trabalhada. Sem horas conhecidas, é só a ordem das batidas que manda.
 */
export function oQueSeBateAgora(
  batidas: readonly Ponto[],
  escala: EscalaDaPessoa,
  agora: number,
  nomes?: NomesDosBotoes,
): TurnoDeQuemBate {
  const horas = horasEsperadas(escala, agora)
  const teto = tetoComOPublicado(horas, escala.lotacoes, agora)
  const turno = turnoDeQuemBate(batidas, escala.lotacoes, agora, nomes, teto)
  const entrada = paraMs(turno.feitos.get('Entrada'))
  const com = (tipo: TipoDeBatida, proximo: TipoDeBatida | null = tipo): TurnoDeQuemBate => ({
    ...turno,
    habilitados: new Set([...turno.habilitados, tipo]),
    proximo,
  })
  if (turno.proximo === 'Entrada') {
    const semEntrada = jornadaSemEntrada(horas, batidas, agora)
    if (semEntrada) return com('Saída', agora < semEntrada.fim - SAI_MAIS_CEDO_MS ? 'Entrada' : 'Saída')
    if (dobrouOPlantao(horas, batidas, escala, agora)) return com('Saída')
  }
  if (entrada !== null && faltouASaida(horas, entrada, agora)) return com('Entrada')
  // Quem veio na folga não está no fim da jornada da véspera.
  const jornada = entrada === null ? undefined : jornadaDaEntrada(horas, entrada)
  const acaba = !!jornada && entrada! < jornada.fim && agora >= jornada.fim - PERTO_DO_FIM_MS
  // Batida ao fim do dia, a volta faria da tarde toda um almoço.
  if (faltouAVolta(turno, agora)) return com('Saída', acaba ? 'Saída' : turno.proximo)
  // Quem acaba a manhã e segue para outro posto sai deste: a volta do almoço não seria uma entrada no outro.
  return acaba && turno.proximo === 'Saída Almoço' ? { ...turno, proximo: 'Saída' } : turno
}

/** A recusa de quem repete uma batida do turno; nula se ainda não a fez. */
export const jaRegistrada = ({ feitos, nomeDe }: TurnoDeQuemBate, tipo: TipoDeBatida): string | null =>
  feitos.has(tipo) ? `${nomeDe(tipo)} deste turno já foi registrada às ${horaDoInstante(feitos.get(tipo))}.` : null
