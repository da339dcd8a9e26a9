/*
 * Measures how long the base points of 'permanencia' rounds were covered in a period, with one row
 * per window, client and post. The request first becomes a checked list of days; stored executions
 * are normalised and grouped by round, and the nights found for those days become rows, which are
 * sorted and totalled. Closed nights feed percentages and verdicts, while the month of the
 * period's last day may also get a forecast that uses nights beyond the period. Rows computed
 * round by round can be joined later, with totals summed again. A single instant is passed through
 * the calculation so its parts agree on what is over.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import {
  type Dia,
  diasEntre,
  ehDiaIso,
  type Mes,
  segundaFeira,
  somarDias,
  ultimoDiaDoMes,
} from '@/data/calendario/dias'
import { agoraEmMs, paraMs, partesNoFuso } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { recebeTudo, seNaoVeio } from '@/data/leituras/recebeTudo'
import { comoTexto, compararTexto } from '@/data/texto/basico'
import { porcentagem } from '@/data/texto/numeros'
import { lugarDaVolta } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, JanelaBase, Ronda } from '../tipos'
import type { ResumoDaJanela } from './minutosDasJanelas'
import { noitesDaRonda } from './noitesDaRonda'
import { posicaoLegivel } from './pontoBase'
import { horasPedidas, metaDaJanela, type TomDoVeredito, vereditoDaJanela } from './vereditoDaJanela'

/** Dois meses, com folga para os mais compridos. */
export const MAXIMO_DE_DIAS_DA_ADERENCIA = 62
/**
 * Counts closed nights that had a target, not calendar days, so days without a window do not
 * shrink the sample.
 */
const NOITES_DO_RITMO = 7

export type VereditoDaNoite = 'cumprida' | 'descumprida' | 'andamento' | 'sem-meta'

/**
 * Being a Record over TomDoVeredito, it stops compiling if a new tone arrives without a verdict
 * here.
 */
const VEREDITO_DO_TOM: Readonly<Record<TomDoVeredito, VereditoDaNoite>> = {
  bom: 'cumprida',
  ruim: 'descumprida',
  andamento: 'andamento',
  'sem-meta': 'sem-meta',
}

/** Uma janela numa noite. */
export interface NoiteDeBaseamento {
  dia: Dia
  inicio: string
  fim: string
  /** O que se pedia dela nessa noite. */
  horas: string
  metaPct: number | null
  veredito: VereditoDaNoite
  /**
   * The whole window, while minutos is the part already accounted for; riscoDoMes takes the
   * difference as time still to come.
   */
  minutosJanela: number
  minutos: number
  noPonto: number
  pct: number
  fora: number
  semSinal: number
  descoberto: number
  exigidoMin: number | null
  justificativas: number
  alertas: number
  /**
   * True for a missed target, or for a night without target that still raised an alert.
   */
  excecao: boolean
  excecaoSemJustificativa: boolean
}

/**
 * A Monday-to-Sunday week built from closed nights. In the totals it gathers nights of several
 * rows, so noites can exceed seven.
 */
export interface SemanaDaTendencia {
  inicio: Dia
  fim: Dia
  noites: number
  noPonto: number
  minutosJanela: number
  pct: number | null
  cumpridas: number
  descumpridas: number
}

/**
 * Minutes are summed over the month's nights that have a target; nights without one enter neither
 * the demand nor the time done.
 */
export interface RiscoDoMes {
  mes: Mes
  situacao: 'no-ritmo' | 'em-risco' | 'nao-alcanca' | 'fechou-cumprida' | 'fechou-abaixo' | 'sem-noite-encerrada'
  metaPct: number
  exigidoMin: number
  feitoMin: number
  restanteMin: number
  totalMin: number
  /**
   * Null, like projetadoPct, until a night with a target has closed, because there is no pace to
   * extend.
   */
  ritmoPct: number | null
  projetadoPct: number | null
  /**
   * Share of the remaining minutes that must be spent at the point, rounded up and capped at 999;
   * null once nothing remains.
   */
  precisaPct: number | null
}

/**
 * This list defines both the Somas type and what totaisDaAderencia adds up, so a field added here
 * becomes required in rows and totals alike. Put only values that make sense when summed across
 * rows; percentages do not.
 */
const SOMADOS = [
  'noites',
  'emAndamento',
  'minutosJanela',
  'exigidoMin',
  'noPonto',
  'noPontoComMeta',
  'cumpridas',
  'descumpridas',
  'semMeta',
  'descoberto',
  'fora',
  'semSinal',
  'justificativas',
  'alertas',
  'excecoes',
  'excecoesSemJustificativa',
] as const

type Somas = Record<(typeof SOMADOS)[number], number>

/** Uma janela de uma ronda no período, com as noites em que ela foi deste cliente e deste posto. */
export interface LinhaDeAderencia extends Somas {
  /**
   * Round, window, client and post joined by '|', so a round that changed client yields rows with
   * distinct keys.
   */
  chave: string
  rondaId: string
  rondaNome: string
  rondaExcluida: boolean
  clienteId: string
  postoId: string
  janelaId: string
  /**
   * Hours and target come from the last night of the period; horarioVariou and metaVariou tell
   * that other nights differed.
   */
  inicio: string
  fim: string
  metaPct: number | null
  horarioVariou: boolean
  metaVariou: boolean
  pct: number | null
  /**
   * Null means that no closed night had a target, which is different from false, a target that was
   * missed.
   */
  atingeMeta: boolean | null
  tendencia: SemanaDaTendencia[]
  risco: RiscoDoMes | null
  /**
   * Includes the nights in progress, which the totals need again to rebuild the weekly trend.
   */
  noitesDoPeriodo: NoiteDeBaseamento[]
}

export interface TotaisDaAderencia extends Somas {
  linhas: number
  pct: number | null
  atingeMeta: boolean | null
  tendencia: SemanaDaTendencia[]
  emRisco: number
  naoAlcanca: number
}

export interface AderenciaDoBaseamento {
  periodo: { de: Dia; ate: Dia }
  dias: Dia[]
  /** O período passava do máximo: ficaram os últimos dias. */
  cortado: boolean
  linhas: LinhaDeAderencia[]
  totais: TotaisDaAderencia
  /**
   * Null together with a filled motivoSemRisco when the period does not allow a forecast.
   */
  mesDoRisco: Mes | null
  motivoSemRisco: string | null
}

/**
 * Keeps NaN, Infinity and missing values out of the sums, where a single one would spoil the whole
 * total.
 */
const numero = (valor: unknown): number => (typeof valor === 'number' && Number.isFinite(valor) ? valor : 0)
/**
 * Checks just that the items are maps; the cast to T promises nothing about their fields.
 */
const objetosDe = <T>(lista: unknown): T[] => comoLista(lista).filter(ehMapa) as T[]
/**
 * Compares time at the point with time demanded over the same nights, those with a target. Using
 * noPonto instead would let nights without a target make up for a missed one.
 */
const atinge = ({ noPontoComMeta, exigidoMin }: Pick<Somas, 'noPontoComMeta' | 'exigidoMin'>): boolean | null =>
  exigidoMin > 0 ? noPontoComMeta >= exigidoMin : null

// A leitura do que está guardado

const HORA = /^([01]\d|2[0-3]):[0-5]\d$/

/**
 * Rejects a window whose hours are not two-digit HH:MM, so '9:00' and '24:00' are dropped. An end
 * earlier than the start is accepted, as in 22:00 to 05:00. An invalid toleranciaMin is left out
 * rather than set to 0, so readers can still tell absent from zero.
 */
function normalizarJanelaBase(janela: unknown): JanelaBase | null {
  if (!ehMapa(janela)) return null
  const { toleranciaMin, ...resto } = janela
  const inicio = comoTexto(janela.inicio)
  const fim = comoTexto(janela.fim)
  if (!HORA.test(inicio) || !HORA.test(fim)) return null
  return {
    ...resto,
    inicio,
    fim,
    id: comoTexto(janela.id) || `${inicio}-${fim}`,
    pontoIds: Array.isArray(janela.pontoIds) ? janela.pontoIds.filter(id => typeof id === 'string') : [],
    ...(typeof toleranciaMin === 'number' && toleranciaMin >= 0 && Number.isFinite(toleranciaMin) && { toleranciaMin }),
  }
}

/**
 * Unusable windows vanish from the list instead of leaving holes, and anything but an array counts
 * as no windows.
 */
const janelasDe = (lista: unknown): JanelaBase[] =>
  Array.isArray(lista) ? lista.flatMap(janela => normalizarJanelaBase(janela) ?? []) : []

/**
 * Gives later steps arrays they can walk and strings they can compare, whatever was stored. A
 * missing rule becomes null in spite of its type, so code after this must test regra before
 * reading it.
 */
function normalizarExecucao(execucao: ExecucaoRonda): ExecucaoRonda {
  const { regra, ultimaPosicao, finalizadaEm } = execucao
  return {
    ...execucao,
    rondaId: comoTexto(execucao.rondaId),
    data: comoTexto(execucao.data),
    iniciadaEm: comoTexto(execucao.iniciadaEm),
    finalizadaEm: typeof finalizadaEm === 'string' ? finalizadaEm : null,
    trilha: objetosDe<ExecucaoRonda['trilha'][0]>(execucao.trilha).filter(posicaoLegivel),
    ultimaPosicao: posicaoLegivel(ultimaPosicao) ? ultimaPosicao : null,
    justificativasBase: objetosDe(execucao.justificativasBase),
    alertasBase: objetosDe(execucao.alertasBase),
    regra: (ehMapa(regra)
      ? { ...regra, checkpoints: objetosDe(regra.checkpoints), janelasBase: janelasDe(regra.janelasBase) }
      : null) as ExecucaoRonda['regra'],
  }
}

// As noites

function noiteDaJanela(x: ResumoDaJanela, dia: Dia, execucoes: readonly ExecucaoRonda[]): NoiteDeBaseamento {
  const { janela, deMs, ateMs } = x
  // Both ends of the window count, and an entry whose time cannot be read is left out. This ties
  // an alert or justification to its own window when one execution spans several.
  const naJanela = (lista: readonly { em: string }[] = []) =>
    lista.filter(({ em }) => {
      const ms = paraMs(em)
      return ms !== null && ms >= deMs && ms <= ateMs
    }).length
  const meta = metaDaJanela(janela, x)
  const veredito = VEREDITO_DO_TOM[vereditoDaJanela(janela, x).tom]
  const justificativas = somaDe(execucoes, ({ justificativasBase }) => naJanela(justificativasBase))
  const alertas = somaDe(execucoes, ({ alertasBase }) => naJanela(alertasBase))
  const excecao = veredito === 'descumprida' || (veredito === 'sem-meta' && alertas > 0)
  return {
    dia,
    inicio: janela.inicio,
    fim: janela.fim,
    horas: horasPedidas(x),
    metaPct: meta?.meta ?? null,
    veredito,
    minutosJanela: numero(x.minutosJanela),
    minutos: numero(x.minutos),
    noPonto: numero(x.noPonto),
    pct: numero(x.pct),
    fora: numero(x.fora),
    semSinal: numero(x.semSinal),
    descoberto: numero(x.descoberto),
    exigidoMin: meta?.exigidoMin ?? null,
    justificativas,
    alertas,
    excecao,
    excecaoSemJustificativa: excecao && !justificativas,
  }
}

const encerradas = (noites: readonly NoiteDeBaseamento[]) => noites.filter(({ veredito }) => veredito !== 'andamento')
const quantas = (noites: readonly NoiteDeBaseamento[], qual: VereditoDaNoite): number =>
  noites.filter(({ veredito }) => veredito === qual).length

/**
 * Weighs nights by their minutes: 60 of 100 and 300 of 300 make 360 of 400, or 90%, not the 80%
 * that averaging the two would give. Weeks without a closed night do not appear, and fim is the
 * Sunday even when the period stops earlier.
 */
const tendenciaSemanal = (noites: readonly NoiteDeBaseamento[]): SemanaDaTendencia[] =>
  [...agruparPor(encerradas(noites), ({ dia }) => segundaFeira(dia))]
    .map(([inicio, daSemana]) => {
      const noPonto = somaDe(daSemana, noite => noite.noPonto)
      const minutosJanela = somaDe(daSemana, noite => noite.minutosJanela)
      return {
        inicio,
        fim: somarDias(inicio, 6),
        noites: daSemana.length,
        noPonto,
        minutosJanela,
        pct: porcentagem(noPonto, minutosJanela),
        cumpridas: quantas(daSemana, 'cumprida'),
        descumpridas: quantas(daSemana, 'descumprida'),
      }
    })
    .sort((a, b) => (a.inicio < b.inicio ? -1 : 1))

// O mês que ainda corre

/** A soma de partes de um minuto não pode, pelo último dígito, dizer que falta tempo. */
const FOLGA = 0.000000001

/** Se o mês chega ao combinado, no ritmo das últimas noites. */
export function riscoDoMes(mes: Mes, noites: readonly NoiteDeBaseamento[]): RiscoDoMes | null {
  const comMeta = noites.filter(({ exigidoMin, minutosJanela }) => exigidoMin !== null && minutosJanela > 0)
  if (!comMeta.length) return null
  const exigidoMin = somaDe(comMeta, noite => noite.exigidoMin ?? 0)
  const totalMin = somaDe(comMeta, noite => noite.minutosJanela)
  const feitoMin = somaDe(comMeta, noite => noite.noPonto)
  // A night in progress contributes its unfinished part: 120 minutes accounted for out of 420
  // leave 300. The floor at zero stops one night from cancelling time left in another.
  const restanteMin = somaDe(comMeta, noite => Math.max(0, noite.minutosJanela - noite.minutos))

  // The sort must come before the slice, or the pace would depend on the order in which the caller
  // passed the nights.
  const ultimas = encerradas(comMeta)
    .toSorted((a, b) => (a.dia < b.dia ? -1 : 1))
    .slice(-NOITES_DO_RITMO)
  // A ratio of summed minutes, so long nights weigh more; the divisor is kept at one minute or
  // more.
  const ritmo = ultimas.length
    ? somaDe(ultimas, noite => noite.noPonto) /
      Math.max(
        1,
        somaDe(ultimas, noite => noite.minutosJanela),
      )
    : null
  // Time already done stays as it is, and the pace applies just to what remains: 300 done, a pace
  // of 300/420 and 420 minutes left project 600.
  const projecao = ritmo === null ? null : feitoMin + ritmo * restanteMin

  // The order matters. A month with nothing left must be settled first, or one that closed short
  // would be reported as 'nao-alcanca'; the unreachable case comes before the pace because it
  // holds even with no closed night.
  function situacao(): RiscoDoMes['situacao'] {
    if (!restanteMin) return feitoMin >= exigidoMin ? 'fechou-cumprida' : 'fechou-abaixo'
    if (feitoMin + restanteMin < exigidoMin) return 'nao-alcanca'
    if (projecao === null) return 'sem-noite-encerrada'
    return projecao + FOLGA < exigidoMin ? 'em-risco' : 'no-ritmo'
  }
  // precisaPct subtracts FOLGA before rounding up, so a stray last digit does not turn 80 into 81.
  // With 672 demanded, 300 done and 420 left, 372/420 is 88.57% and becomes 89.
  return {
    mes,
    situacao: situacao(),
    metaPct: porcentagem(exigidoMin, totalMin) ?? 0,
    exigidoMin,
    feitoMin,
    restanteMin,
    totalMin,
    ritmoPct: ritmo === null ? null : Math.round(ritmo * 100),
    projetadoPct: projecao === null ? null : porcentagem(projecao, totalMin),
    precisaPct: restanteMin
      ? Math.min(999, Math.ceil((Math.max(0, exigidoMin - feitoMin) / restanteMin) * 100 - FOLGA))
      : null,
  }
}

export type TomDoRisco = 'neutro' | 'bom' | 'atencao' | 'ruim'

/**
 * Null risk means no target to speak of. The default branch serves 'sem-noite-encerrada', so a new
 * situation added to the type would silently get that text.
 */
export function textoDoRisco(risco: RiscoDoMes | null): { tom: TomDoRisco; texto: string } {
  if (!risco) return { tom: 'neutro', texto: 'Sem meta' }
  const { situacao, metaPct, projetadoPct, precisaPct } = risco
  const fecha = `fecha em ${projetadoPct ?? 0}%`
  switch (situacao) {
    case 'no-ritmo':
      return { tom: 'bom', texto: `No ritmo: ${fecha}` }
    case 'em-risco':
      return { tom: 'atencao', texto: `Em risco: ${fecha}, precisa de ${precisaPct ?? 0}% no que falta` }
    case 'nao-alcanca':
      return { tom: 'ruim', texto: `Não alcança mais a meta de ${metaPct}%` }
    case 'fechou-cumprida':
      return { tom: 'bom', texto: 'Mês fechado na meta' }
    case 'fechou-abaixo':
      return { tom: 'ruim', texto: 'Mês fechado abaixo da meta' }
    default:
      return { tom: 'neutro', texto: 'Ainda sem noite encerrada' }
  }
}

// O período

interface DiasAvaliados {
  dias: Dia[]
  cortado: boolean
  /** Os do mês que o risco projeta; vazia quando não há risco a dizer. */
  doMes: Dia[]
  mesDoRisco: Mes | null
  motivoSemRisco: string | null
}

/**
 * Counts both ends: a difference of two days gives three entries. A reversed range, or a null
 * difference, gives an empty list.
 */
const diasDe = (de: Dia, ate: Dia): Dia[] =>
  Array.from({ length: Math.max(0, (diasEntre(de, ate) ?? -1) + 1) }, (_, i) => somarDias(de, i))

/**
 * Returns null for bad or reversed dates; ISO days compare correctly as plain strings. The month
 * considered is that of the last day, even when the period covers two.
 */
function diasAvaliados({ de, ate }: { de: unknown; ate: unknown }, agoraMs: number): DiasAvaliados | null {
  if (!ehDiaIso(de) || !ehDiaIso(ate) || de > ate) return null
  // Both ends count, hence the 1: a period ending on 2026-11-30 can start no earlier than
  // 2026-09-30. The cut drops the oldest days.
  const primeiro = somarDias(ate, 1 - MAXIMO_DE_DIAS_DA_ADERENCIA)
  const cortado = de < primeiro
  const dias = diasDe(cortado ? primeiro : de, ate)
  const mes = ate.slice(0, 7)
  const fimDoMes = ultimoDiaDoMes(mes)
  // A forecast needs the month from its first day. A period that stopped mid-month in the past is
  // refused, while one ending today or later, or on the month's last day, is accepted.
  const motivoSemRisco =
    dias[0]! > `${mes}-01`
      ? 'o período não começa no dia 1 do mês'
      : ate < fimDoMes && ate < partesNoFuso(agoraMs).dataISO
        ? 'o período termina antes do fim do mês, no passado'
        : null
  return {
    dias,
    cortado,
    doMes: motivoSemRisco ? [] : diasDe(`${mes}-01`, fimDoMes),
    mesDoRisco: motivoSemRisco ? null : mes,
    motivoSemRisco,
  }
}

type RondaDoPeriodo = Ronda & { rondaExcluida?: true }

/** As que têm janelas; e as apagadas, refeitas do que a última execução de cada uma guardou. */
function rondasDoBaseamento(rondas: readonly Ronda[], execucoes: readonly ExecucaoRonda[]): RondaDoPeriodo[] {
  // Ids are collected before the type filter below, so a known round of another type is not
  // mistaken for a deleted one. A round also stays when only an earlier schedule had windows.
  const conhecidas = rondas.filter(ronda => ehMapa(ronda) && typeof ronda.id === 'string')
  const ids = new Set(conhecidas.map(({ id }) => id))
  const deBase = conhecidas
    .map(ronda => ({ ...ronda, checkpoints: objetosDe<Ronda['checkpoints'][0]>(ronda.checkpoints) }))
    .map(ronda => ({
      ...ronda,
      janelasBase: janelasDe(ronda.janelasBase),
      ...(ronda.programasAnteriores && {
        programasAnteriores: ronda.programasAnteriores.map(um => ({ ...um, janelasBase: janelasDe(um.janelasBase) })),
      }),
    }))
    .filter(
      ({ tipo, janelasBase, programasAnteriores = [] }) =>
        tipo === 'permanencia' && [{ janelasBase }, ...programasAnteriores].some(um => um.janelasBase?.length),
    )
  const semRonda = execucoes.filter(({ rondaId, regra }) => !ids.has(rondaId) && regra?.tipo === 'permanencia')
  const apagadas = [...agruparPor(semRonda, ({ rondaId }) => rondaId)].map(([id, feitas]): RondaDoPeriodo => {
    // ISO start times are compared as text, and the latest execution supplies the name, place and
    // windows. The status 'Inativo' given below also keeps the rebuilt round out of the forecast.
    const ultima = feitas.reduce((a, b) => (b.iniciadaEm > a.iniciadaEm ? b : a))
    return {
      id,
      nome: ultima.rondaNome || seNaoVeio('rondas', 'Ronda excluída'),
      tipo: 'permanencia',
      clienteId: ultima.clienteId,
      postoId: ultima.postoId,
      funcionarioId: null,
      funcionarioNome: null,
      checkpoints: ultima.regra.checkpoints,
      janelasBase: ultima.regra.janelasBase,
      status: 'Inativo',
      rondaExcluida: true,
    }
  })
  return [...deBase, ...apagadas]
}

function linhasDaRonda(
  ronda: RondaDoPeriodo,
  execucoes: readonly ExecucaoRonda[],
  { dias, doMes, mesDoRisco }: DiasAvaliados,
  agoraMs: number,
): LinhaDeAderencia[] {
  const inativa = ronda.status === 'Inativo'
  const noPeriodo = new Set(dias)
  const noMes = new Set(doMes)
  // The month can run past the period and the period can begin before the month, so the two are
  // merged without repeats and evaluated in one pass; text order is date order here.
  const avaliados = [...new Set([...dias, ...doMes])].sort()
  const noites = noitesDaRonda(ronda, avaliados, execucoes, agoraMs).map(({ dia, doDia, x }) => {
    // A ronda pode ter passado a outro cliente no meio do período; de uma apagada, só as execuções o sabem.
    const lugar = (ronda.rondaExcluida && doDia[0]) || lugarDaVolta(ronda, dia)
    return {
      janelaId: x.janela.id || `${x.janela.inicio}-${x.janela.fim}`,
      clienteId: comoTexto(lugar.clienteId),
      postoId: comoTexto(lugar.postoId),
      noite: noiteDaJanela(x, dia, doDia),
    }
  })
  // Client and post are part of the key, so nights served for one client never add to another's
  // row.
  const daLinha = ({ janelaId, clienteId, postoId }: (typeof noites)[0]) => [janelaId, clienteId, postoId].join('|')

  return [...agruparPor(noites, daLinha)].flatMap(([chave, daJanela]) => {
    const { janelaId, clienteId, postoId } = daJanela[0]!
    // Kept whole for the forecast, which needs the month's nights that lie after the period or
    // have not started.
    const todas = daJanela.map(({ noite }) => noite)
    // Nights with no minutes accounted for are left out, or future ones would count as nights in
    // progress.
    const doPeriodo = todas.filter(({ dia, minutos }) => noPeriodo.has(dia) && minutos > 0)
    const ultima = doPeriodo.at(-1)
    // Without such a night there is no row, even if the month still has nights ahead.
    if (!ultima) return []
    const fechadas = encerradas(doPeriodo)
    // The percentage uses all closed nights, but the target is judged on these. If 245 minutes
    // were done against 336 and a night without target added 400, the target is still missed.
    const comMeta = fechadas.filter(({ exigidoMin }) => exigidoMin !== null)
    const minutosJanela = somaDe(fechadas, noite => noite.minutosJanela)
    const noPonto = somaDe(fechadas, noite => noite.noPonto)
    const metas = {
      exigidoMin: somaDe(comMeta, n => n.exigidoMin ?? 0),
      noPontoComMeta: somaDe(comMeta, n => n.noPonto),
    }
    // Verdicts, exceptions and percentages come from closed nights, whereas uncovered, outside and
    // no-signal minutes, alerts and justifications also include the night in progress.
    return {
      chave: `${ronda.id}|${chave}`,
      rondaId: ronda.id,
      rondaNome: ronda.nome,
      rondaExcluida: (ronda.rondaExcluida === true && recebeTudo('rondas')) || ronda.excluida === true,
      clienteId,
      postoId,
      janelaId,
      inicio: ultima.inicio,
      fim: ultima.fim,
      metaPct: ultima.metaPct,
      horarioVariou: new Set(doPeriodo.map(({ inicio, fim }) => `${inicio}-${fim}`)).size > 1,
      metaVariou: new Set(doPeriodo.map(({ metaPct }) => metaPct)).size > 1,
      noites: fechadas.length,
      emAndamento: doPeriodo.length - fechadas.length,
      minutosJanela,
      noPonto,
      ...metas,
      pct: porcentagem(noPonto, minutosJanela),
      atingeMeta: atinge(metas),
      cumpridas: quantas(fechadas, 'cumprida'),
      descumpridas: quantas(fechadas, 'descumprida'),
      semMeta: quantas(fechadas, 'sem-meta'),
      descoberto: somaDe(doPeriodo, noite => noite.descoberto),
      fora: somaDe(doPeriodo, noite => noite.fora),
      semSinal: somaDe(doPeriodo, noite => noite.semSinal),
      justificativas: somaDe(doPeriodo, noite => noite.justificativas),
      alertas: somaDe(doPeriodo, noite => noite.alertas),
      excecoes: fechadas.filter(({ excecao }) => excecao).length,
      excecoesSemJustificativa: fechadas.filter(({ excecaoSemJustificativa }) => excecaoSemJustificativa).length,
      tendencia: tendenciaSemanal(doPeriodo),
      risco:
        mesDoRisco && !inativa
          ? riscoDoMes(
              mesDoRisco,
              todas.filter(({ dia }) => noMes.has(dia)),
            )
          : null,
      noitesDoPeriodo: doPeriodo,
    }
  })
}

/**
 * The overall percentage is derived from the summed minutes, never from the rows' percentages.
 * With no rows the sums are 0 and atingeMeta is null.
 */
export function totaisDaAderencia(linhas: readonly LinhaDeAderencia[]): TotaisDaAderencia {
  const somas = Object.fromEntries(
    SOMADOS.map(campo => [campo, somaDe(linhas, linha => numero(linha[campo]))]),
  ) as unknown as Somas
  const emRisco = (qual: RiscoDoMes['situacao']) => linhas.filter(({ risco }) => risco?.situacao === qual).length
  return {
    linhas: linhas.length,
    ...somas,
    pct: porcentagem(somas.noPonto, somas.minutosJanela),
    atingeMeta: atinge(somas),
    tendencia: tendenciaSemanal(linhas.flatMap(({ noitesDoPeriodo }) => noitesDoPeriodo)),
    emRisco: emRisco('em-risco'),
    naoAlcanca: emRisco('nao-alcanca'),
  }
}

interface Pedido {
  periodo: { de: unknown; ate: unknown }
  rondas: readonly Ronda[]
  execucoes: readonly ExecucaoRonda[]
  agoraMs?: number
}

/**
 * Rows go by round name and then by start time. The default reason, 'período inválido', applies
 * when avaliados is null; a null reason inside valid days stays null, because defaults replace
 * just undefined.
 */
const comLinhas = (avaliados: DiasAvaliados | null, linhas: readonly LinhaDeAderencia[]): AderenciaDoBaseamento => {
  const emOrdem = linhas.toSorted(
    (a, b) => compararTexto(a.rondaNome, b.rondaNome) || (a.inicio < b.inicio ? -1 : Number(a.inicio > b.inicio)),
  )
  const { dias = [], cortado = false, mesDoRisco = null, motivoSemRisco = 'período inválido' } = avaliados ?? {}
  return {
    periodo: { de: dias[0] ?? '', ate: dias.at(-1) ?? '' },
    dias,
    cortado,
    linhas: emOrdem,
    totais: totaisDaAderencia(emOrdem),
    mesDoRisco,
    motivoSemRisco,
  }
}

/** Quanto cada ponto base ficou coberto num período, janela por janela, cada noite julgada pela regra dela. */
export function aderenciaDoBaseamento({ periodo, rondas, execucoes, agoraMs }: Pedido): AderenciaDoBaseamento {
  // A missing or non-finite instant falls back to the clock, read once so that all rounds are
  // judged at the same moment.
  const agora = Number.isFinite(agoraMs) ? agoraMs! : agoraEmMs()
  const avaliados = diasAvaliados(periodo, agora)
  if (!avaliados) return comLinhas(null, [])
  const lidas = execucoes.filter(ehMapa).map(execucao => normalizarExecucao(execucao))
  // Grouped once, so each round receives its own executions without scanning the whole list again.
  const porRonda = agruparPor(lidas, ({ rondaId }) => rondaId)
  return comLinhas(
    avaliados,
    rondasDoBaseamento(rondas, lidas).flatMap(ronda =>
      linhasDaRonda(ronda, porRonda.get(ronda.id) ?? [], avaliados, agora),
    ),
  )
}

/** A aderência de cada ronda, feita à parte, numa só: a trilha de todas ao mesmo tempo não caberia na memória. */
export function juntarAderencias(
  periodo: Pedido['periodo'],
  linhas: readonly LinhaDeAderencia[],
  agoraMs: number,
): AderenciaDoBaseamento {
  // The days are worked out again here, so period and instant should match those used for the
  // rows; otherwise header and rows would describe different spans. An invalid period discards the
  // rows.
  const avaliados = diasAvaliados(periodo, agoraMs)
  return comLinhas(avaliados, avaliados ? linhas : [])
}
