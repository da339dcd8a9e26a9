import type { CalendarioDoPosto } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasDoMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { calendarioDoMes } from '@/data/calendario/feriados'
import { diaNoFuso, horaDoInstante } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { situacaoLancadaSemTrabalho } from '@/escalas/batidas/tiposDeBatida'
import {
  type AlmocoDaPessoa,
  agruparTurnos,
  instanteDaBatida,
  primeiraEntrada,
  type ResumoDoDia,
  resumirTurnos,
  TETO_TURNO_PADRAO_MIN,
  type TurnoDeBatidas,
  turnoEmCurso,
} from '@/escalas/batidas/turnosDeBatidas'
import {
  type Ausencia,
  ausenciasParciaisPorDia,
  ausenciasPorDia,
  intervalosDasAusenciasParciais,
  minutosCobertos,
} from '@/escalas/jornada/ausenciasPorDia'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { familiaDaEscala } from '@/escalas/jornada/familiaDaEscala'
import type { HorarioDoContrato } from '@/escalas/jornada/horarioDoPosto'
import {
  cargaDoDia,
  horarioDaEscala,
  type JornadaDaFrequencia,
  jornadaApuravel,
  motivoDaJornadaNaoApuravel,
  type Tolerancias,
  toleranciasDoPonto,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { type JornadaComHistorico, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { type Diaria, semAsDiarias } from '@/folha/adicionais/semAsDiarias'
import type { Batida, SituacaoLancada } from '../tipos'
import { apurarDia, atrasoNoDia, deFerias, foraDoContrato, type TurnoDoDia } from './apurarDia'
import { nosDiasDaEscala } from './diaDaEscala'
import { minutosTrabalhadosEm, turnosDasBatidas } from './diasTrabalhados'

export interface OpcoesDaApuracao extends Tolerancias, AlmocoDaPessoa {
  calendario?: CalendarioDoPosto
  /** Só valem quando não vem o calendário. */
  feriadosExtras?: CalendarioDoPosto['feriadosExtras']
  ferias?: readonly { inicio: Dia; fim: Dia }[]
  diarias?: readonly Diaria[]
}

export interface DiaApurado {
  data: Dia
  status: SituacaoDoDia
  trabalhadoMin: number
  /** O que passou da jornada, ou faltou para ela. */
  saldoMin: number
  /** Do que passou dela, o que já se recebeu como diária. */
  deDiariaMin?: number
  escalaZerada: boolean
  feriado: boolean
  foraDoVinculo: boolean
  /** O "atestado" do dia são as férias. */
  ferias?: true
  /** Só na presença que o DP lançou sem batidas. */
  horarioDaEscala?: HorarioDoContrato
  /** A presença que o DP lançou sem batidas é de um dia de folga. */
  emFolga?: true
}

export interface DiaComBatidaFaltando {
  data: Dia
  falta: 'saida' | 'entrada'
}

type Contador = 'presentes' | 'atrasos' | 'faltas' | 'atestados' | 'abonos' | 'folgas' | 'externos'

export interface ApuracaoDoMes extends Record<Contador, number> {
  /** Falso: a jornada não deixa julgar os dias, e os números não servem. */
  apuravel: boolean
  motivoNaoApuravel?: string
  dias: DiaApurado[]
  horasTrabalhadasMin: number
  cargaEsperadaMin: number
  horasAbonadasPorHoraMin: number
  /** As que passaram da jornada e já se receberam como diária: não são crédito. */
  horasDeDiariaMin: number
  saldoMin: number
  diasComBatidaFaltando: DiaComBatidaFaltando[]
  debitoDeBatidaFaltandoMin: number
  /** Só se bateu a saída para o almoço, ou só a volta: o tempo dele está entre as horas trabalhadas. */
  diasDeMeioIntervalo: Dia[]
}

/** Também os de quem se atrasou, e os que vieram do sistema de antes. */
export const contarDiasTrabalhados = ({ dias }: Pick<ApuracaoDoMes, 'dias'>): number =>
  dias.filter(({ trabalhadoMin }) => trabalhadoMin > 0).length

export interface SituacaoDeHoje {
  status: SituacaoDoDia
  atrasoMin: number
  /** "HH:MM" da primeira entrada. */
  horaEntrada?: string
}

/** Quem trabalhou na folga também esteve presente. */
const CONTADOR_DA_SITUACAO: Readonly<Record<SituacaoDoDia, Contador | null>> = {
  presente: 'presentes',
  extra: 'presentes',
  atraso: 'atrasos',
  falta: 'faltas',
  atestado: 'atestados',
  abono: 'abonos',
  folga: 'folgas',
  externo: 'externos',
  neutro: null,
}
const DEVE_A_CARGA: ReadonlySet<SituacaoDoDia> = new Set(['presente', 'atraso', 'falta', 'externo'])
const CONTA_SEM_BATIDAS: ReadonlySet<SituacaoDoDia> = new Set(['presente', 'atraso', 'externo'])

const calendarioDas = ({ calendario, feriadosExtras }: OpcoesDaApuracao): Partial<CalendarioDoPosto> =>
  calendario ?? { feriadosExtras }

const estaDeFerias = ({ ferias }: OpcoesDaApuracao, dia: Dia): boolean =>
  !!ferias?.some(({ inicio, fim }) => inicio.slice(0, 10) <= dia && dia <= fim.slice(0, 10))

/** Um plantão de 24 horas não cabe no teto dos outros turnos; vale a mais longa das jornadas cumpridas no mês. */
export function tetoDoTurno(
  jornada: Pick<JornadaDaFrequencia, 'tipoJornada' | 'jornadasAnteriores'>,
  mes: Mes,
): number {
  const doMes = [
    jornadaNaData(jornada, ultimoDiaDoMes(mes)),
    ...(jornada.jornadasAnteriores ?? []).filter(({ ate }) => ate.startsWith(mes)),
  ]
  const horas = Math.max(...doMes.map(({ tipoJornada }) => familiaDaEscala(tipoJornada).horasDoPlantao ?? 0))
  return Math.max(TETO_TURNO_PADRAO_MIN, (horas + 4) * 60)
}

/** Cada turno no dia da escala que ele cumpre. */
export const turnosDaEscala = <B extends Batida>(batidas: readonly B[], mes: Mes, escala: JornadaComHistorico) =>
  nosDiasDaEscala(agruparTurnos(batidas, tetoDoTurno(escala, mes)), escala)

/** Os turnos do mês: a saída de um plantão noturno fica com a entrada dele. */
export const turnosDaCompetencia = <B extends Batida>(batidas: readonly B[], mes: Mes, escala: JornadaComHistorico) =>
  turnosDaEscala(batidas, mes, escala).filter(({ dia }) => dia.startsWith(mes))

export const batidasDosTurnos = <B extends Batida>(turnos: readonly TurnoDeBatidas<B>[]): B[] =>
  turnos.flatMap(({ marks }) => marks)

interface DiaMedido {
  dia: DiaApurado
  /** Quanto devia trabalhar. */
  carga: number
  abonado: number
  faltando?: DiaComBatidaFaltando['falta']
  meioIntervalo: boolean
}

const contar = (dias: readonly DiaMedido[]): Record<Contador, number> => {
  const contagem = { presentes: 0, atrasos: 0, faltas: 0, atestados: 0, abonos: 0, folgas: 0, externos: 0 }
  for (const { dia } of dias) {
    const contador = CONTADOR_DA_SITUACAO[dia.status]
    if (contador) contagem[contador]++
  }
  return contagem
}

function minutosDasDiarias(
  medidos: readonly DiaMedido[],
  batidos: readonly TurnoDeBatidas[],
  jornada: JornadaDaFrequencia,
  { diarias, ...opcoes }: OpcoesDaApuracao,
): ReadonlyMap<Dia, number> {
  if (!diarias?.length) return new Map()
  const folgas = new Set(medidos.flatMap(({ dia }) => (dia.status === 'extra' ? dia.data : [])))
  const turnos = semAsDiarias(turnosDasBatidas(batidos, opcoes, jornada), diarias, dia => folgas.has(dia), jornada)
  const restam = agruparPor(turnos, ({ dia }) => dia)
  return new Map(
    medidos.flatMap(({ dia: { data, trabalhadoMin }, carga }) => {
      const deDiaria = trabalhadoMin - somaDe(restam.get(data) ?? [], minutosTrabalhadosEm)
      const alemDaJornada = Math.min(deDiaria, trabalhadoMin - carga)
      return alemDaJornada > 0 ? [[data, alemDaJornada]] : []
    }),
  )
}

interface PorApurar {
  ausencias: readonly Ausencia[]
  jornada: JornadaDaFrequencia
  opcoes: OpcoesDaApuracao
  agora?: Date
}

export interface MesPorApurar extends PorApurar {
  mes: Mes
  /** As batidas dele, já separadas com `turnosDaCompetencia`. */
  turnosBatidos: readonly TurnoDeBatidas[]
  lancadas?: ReadonlyMap<Dia, SituacaoLancada>
  turnosPublicados?: ReadonlyMap<Dia, TurnoDoDia>
}

export function apurarTurnosDoMes({
  mes,
  turnosBatidos,
  ausencias,
  jornada,
  opcoes,
  lancadas,
  turnosPublicados,
  agora = new Date(),
}: MesPorApurar): ApuracaoDoMes {
  const hoje = diaNoFuso(agora)
  const tetoTurnoMin = tetoDoTurno(jornada, mes)
  const tolerancias = toleranciasDoPonto(jornada, opcoes)
  const calendario = calendarioDas(opcoes)
  const { feriados } = calendarioDoMes(mes, calendario)
  const inteiras = ausenciasPorDia(ausencias)
  const parciais = ausenciasParciaisPorDia(ausencias)
  const batidasDoDia = agruparPor(turnosBatidos, ({ dia }) => dia)
  const resumos = new Map(resumirTurnos(turnosBatidos, opcoes).map(resumo => [resumo.data, resumo]))

  /** Quem ainda está no posto não esqueceu a saída: o dia só pesa no saldo quando acaba. */
  const emCurso = (dia: Dia, resumo: ResumoDoDia | undefined): boolean => {
    if (resumo?.saida !== undefined) return false
    const entrou = resumo?.entrada !== undefined && batidasDoDia.get(dia)?.at(-1)?.marks[0]
    return entrou ? turnoEmCurso(instanteDaBatida(entrou), +agora, tetoTurnoMin) : dia >= hoje
  }

  function medir(data: Dia): DiaMedido {
    const marks = batidasDoDia.get(data)?.flatMap(turno => turno.marks) ?? []
    const parciaisDoDia = parciais.get(data) ?? []
    const inteirasDoDia = inteiras.get(data) ?? []
    const feriado = feriados.has(data)
    const emFerias = estaDeFerias(opcoes, data) || inteirasDoDia.some(deFerias)
    const lancada = lancadas?.get(data)
    const { status, folga } = apurarDia({
      dia: data,
      batidas: marks,
      ausencias: [...inteirasDoDia, ...parciaisDoDia],
      jornada,
      ...tolerancias,
      hoje,
      agora,
      lancada,
      turno: turnosPublicados?.get(data),
      feriado,
      emFerias,
      calendario,
    })
    // As batidas ficam no espelho, mas o DP disse que o dia não foi de trabalho.
    const semTrabalho = situacaoLancadaSemTrabalho(lancada)
    const resumo = semTrabalho ? undefined : resumos.get(data)
    const semBatidas = !marks.length && CONTA_SEM_BATIDAS.has(status)
    const aberto = !semBatidas && !semTrabalho && emCurso(data, resumo)
    const faltando = aberto ? undefined : resumo?.batidaFaltando
    const deve = DEVE_A_CARGA.has(status) && !aberto && !(status === 'falta' && folga)
    const devido = deve ? cargaDoDia(jornada, data) : 0
    const trabalhadoMin = semBatidas ? devido : faltando || aberto ? 0 : (resumo?.trabalhadoMin ?? 0)
    // Um dia que não se julga não dá crédito: as batidas de antes do relógio virariam, inteiras, banco de horas.
    // Nem a manhã de quem saiu doente: num dia justificado, só sobra o que passa da jornada.
    const justificado = status === 'atestado' && !folga ? cargaDoDia(jornada, data) : 0
    const carga = status === 'neutro' ? trabalhadoMin : devido + Math.min(trabalhadoMin, justificado)
    const presencaDada = semBatidas && status !== 'externo'
    const horario = presencaDada && horarioDaEscala(jornadaNaData(jornada, data))
    // Um atestado de horas completa o dia, e nunca dá crédito.
    const coberto = minutosCobertos(intervalosDasAusenciasParciais(parciaisDoDia))
    const abonado = Math.min(coberto, Math.max(0, carga - trabalhadoMin))
    return {
      dia: {
        data,
        status,
        trabalhadoMin,
        saldoMin: trabalhadoMin + abonado - carga,
        escalaZerada: !!periodoNaData(jornada.escalaZerada, data),
        feriado,
        foraDoVinculo: foraDoContrato(data, jornada),
        ...(status === 'atestado' && emFerias && { ferias: true }),
        ...(horario && { horarioDaEscala: horario }),
        ...(presencaDada && folga && { emFolga: true }),
      },
      carga,
      abonado,
      faltando,
      meioIntervalo: trabalhadoMin > 0 && !!resumo?.intervaloTrabalhado,
    }
  }

  const dias = diasDoMes(mes).map(medir)
  const horasTrabalhadasMin = somaDe(dias, ({ dia }) => dia.trabalhadoMin)
  const cargaEsperadaMin = somaDe(dias, ({ carga }) => carga)
  const horasAbonadasPorHoraMin = somaDe(dias, ({ abonado }) => abonado)
  const deDiaria = minutosDasDiarias(dias, turnosBatidos, jornada, opcoes)
  const horasDeDiariaMin = somaDe([...deDiaria.values()], minutos => minutos)
  const noFimDoMes = jornadaNaData(jornada, ultimoDiaDoMes(mes))
  return {
    ...(jornadaApuravel(noFimDoMes)
      ? { apuravel: true }
      : { apuravel: false, motivoNaoApuravel: motivoDaJornadaNaoApuravel(noFimDoMes) }),
    ...contar(dias),
    dias: dias.map(({ dia }) => (deDiaria.has(dia.data) ? { ...dia, deDiariaMin: deDiaria.get(dia.data) } : dia)),
    horasTrabalhadasMin,
    cargaEsperadaMin,
    horasAbonadasPorHoraMin,
    horasDeDiariaMin,
    saldoMin: horasTrabalhadasMin + horasAbonadasPorHoraMin - cargaEsperadaMin - horasDeDiariaMin,
    diasComBatidaFaltando: dias.flatMap(({ dia: { data }, faltando }) => (faltando ? [{ data, falta: faltando }] : [])),
    debitoDeBatidaFaltandoMin: somaDe(dias, ({ carga, abonado, faltando }) => (faltando ? carga - abonado : 0)),
    diasDeMeioIntervalo: dias.flatMap(({ dia, meioIntervalo }) => (meioIntervalo ? dia.data : [])),
  }
}

export interface HojePorApurar extends PorApurar {
  batidas: readonly Batida[]
  lancada?: SituacaoLancada
}

export function situacaoDeHoje({
  batidas,
  ausencias,
  jornada,
  opcoes,
  lancada,
  agora = new Date(),
}: HojePorApurar): SituacaoDeHoje {
  const hoje = diaNoFuso(agora)
  const { status } = apurarDia({
    dia: hoje,
    batidas,
    ausencias: [
      ...(ausenciasPorDia(ausencias).get(hoje) ?? []),
      ...(ausenciasParciaisPorDia(ausencias).get(hoje) ?? []),
    ],
    jornada,
    ...toleranciasDoPonto(jornada, opcoes),
    hoje,
    agora,
    lancada,
    feriado: calendarioDoMes(hoje.slice(0, 7), calendarioDas(opcoes)).feriados.has(hoje),
    emFerias: estaDeFerias(opcoes, hoje),
    calendario: opcoes.calendario,
  })
  const entrada = primeiraEntrada(batidas)
  const esperado = entrada !== null || status === 'atraso' || status === 'falta'
  return {
    status,
    atrasoMin: esperado
      ? Math.max(0, atrasoNoDia(hoje, entrada ?? agora.getTime(), jornadaNaData(jornada, hoje).horaEntrada))
      : 0,
    ...(entrada !== null && { horaEntrada: horaDoInstante(entrada) }),
  }
}
