import { type CalendarioDoPosto, fechaNoFeriado, postoDesativado } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaNoFuso, partesNoFuso } from '@/data/calendario/fuso'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { batidasQueContam, instanteDaBatida, MS_POR_MINUTO, primeiraEntrada } from '@/escalas/batidas/turnosDeBatidas'
import {
  type Ausencia,
  intervalosDasAusenciasParciais,
  minutosCobertos,
  ORIGEM_FERIAS_AUTOMATICO,
  temFaixaDeHorario,
} from '@/escalas/jornada/ausenciasPorDia'
import { folgaNoFeriado, minutosDoHorario } from '@/escalas/jornada/escala'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { MINUTOS_DO_DIA } from '@/escalas/jornada/horas'
import {
  cargaDoDia,
  type JornadaDaFrequencia,
  jornadaApuravel,
  jornadaComHorario,
} from '@/escalas/jornada/jornadaParaFrequencia'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { Batida, SituacaoLancada } from '../tipos'

/** Um turno publicado na agenda: a pessoa entra na hora dele, e não na da lotação. */
export interface TurnoDoDia {
  horario: string
  estado?: string
}

/** Minutos do horário até o instante, no dia do instante; negativo quando ainda não deu a hora. */
function minutosAposHorario(instante: number, horario: string | undefined): number {
  const referencia = minutosDoHorario(horario)
  if (referencia === null) return 0
  return partesNoFuso(instante).minutosDoDia + Math.round((instante % MS_POR_MINUTO) / MS_POR_MINUTO) - referencia
}

/** O atraso de uma entrada: a das 23:57 para a jornada da meia-noite veio três minutos antes. */
export function atrasoNoDia(dia: Dia, instante: number, horario: string | undefined): number {
  const emQueDia = diaNoFuso(instante)
  const diasDepois = horario && emQueDia !== dia ? (diasEntre(dia, emQueDia) ?? 0) : 0
  return minutosAposHorario(instante, horario) + diasDepois * MINUTOS_DO_DIA
}

export const foraDoContrato = (
  dia: Dia,
  { admissao, desligamento, contratosAnteriores = [] }: JornadaDaFrequencia,
): boolean =>
  ((ehDiaIso(admissao) && dia < admissao) || (ehDiaIso(desligamento) && dia > desligamento)) &&
  !contratosAnteriores.some(contrato => contrato.admissao <= dia && dia <= contrato.desligamentoEm)

/** Quanto do começo do dia uma ausência aceita já explica: dentro disso ninguém se atrasa. */
function minutosJustificados(
  ausencias: readonly Ausencia[],
  horaEntrada: string | undefined,
  toleranciaMin: number,
): number {
  const entrada = minutosDoHorario(horaEntrada)
  if (entrada === null) return 0
  const noComeco = intervalosDasAusenciasParciais(ausencias).filter(([de]) => de <= entrada + toleranciaMin)
  return Math.max(0, ...noComeco.map(([, ate]) => ate - entrada))
}

function inicioDoTurno(turno: TurnoDoDia | undefined): string | undefined {
  const [, hora, minuto] = /^\s*(\d{1,2}):(\d{2})/.exec(turno?.horario ?? '') ?? []
  return hora && `${hora.padStart(2, '0')}:${minuto}`
}

/** A ausência de horas que cobre a jornada inteira abona o dia, como a que se lança sem horas. */
function abonamODia(ausencias: readonly Ausencia[], jornada: JornadaDaFrequencia, dia: Dia): boolean {
  const trechos = intervalosDasAusenciasParciais(ausencias)
  if (!trechos.length) return false
  const { horaEntrada, horaSaida } = jornadaComHorario(jornada, dia)
  const [entrada, saida] = [minutosDoHorario(horaEntrada), minutosDoHorario(horaSaida)]
  if (entrada === null || saida === null) return false
  const janela = [entrada, saida > entrada ? saida : saida + MINUTOS_DO_DIA] as const
  const carga = cargaDoDia(jornada, dia)
  return carga > 0 && minutosCobertos(trechos, janela) >= carga
}

export const deFerias = ({ motivo, origem, status }: Ausencia): boolean =>
  status === 'Atestado' && (motivo === 'ferias' || origem === ORIGEM_FERIAS_AUTOMATICO)

/** O que decide a palavra de um dia. */
export interface DiaPorApurar {
  dia: Dia
  batidas: readonly Batida[]
  /** As deste dia, inteiras e de horas. */
  ausencias: readonly Ausencia[]
  jornada: JornadaDaFrequencia
  toleranciaMin: number
  faltaMin: number
  hoje: Dia
  agora?: Date
  /** O que o DP disse do dia. */
  lancada?: SituacaoLancada
  turno?: TurnoDoDia
  feriado?: boolean
  emFerias?: boolean
  calendario?: Partial<CalendarioDoPosto>
}

export interface DiaJulgado {
  status: SituacaoDoDia
  /** A escala, ou o feriado, dava folga: também a quem veio trabalhar. */
  folga: boolean
}

/** Quem bate o ponto num dia zerado é julgado pela escala de sempre, e não como quem trabalhou na folga. */
function ehFolga({ dia, jornada, feriado, calendario }: DiaPorApurar): boolean {
  const doDia = jornadaNaData(jornada, dia)
  if (!doDia.tipoJornada || !jornadaApuravel(doDia)) return false
  if (feriado && folgaNoFeriado(doDia.tipoJornada, fechaNoFeriado(calendario, dia))) return true
  return folgaNaData(jornada, dia, false)
}

export function apurarDia(doDia: DiaPorApurar): DiaJulgado {
  const folga = ehFolga(doDia)
  return { status: palavraDoDia(doDia, folga), folga }
}

/** Vale a primeira regra que se aplica: a ordem delas é a regra. */
function palavraDoDia(
  {
    dia,
    batidas,
    ausencias,
    jornada: comHistorico,
    toleranciaMin,
    faltaMin,
    hoje,
    agora = new Date(),
    lancada,
    turno,
    emFerias,
    calendario,
  }: DiaPorApurar,
  folga: boolean,
): SituacaoDoDia {
  const jornada = jornadaNaData(comHistorico, dia)
  const { tipoJornada, horaEntrada, pontoDesde, escalaZerada, registroExterno } = jornada
  if (foraDoContrato(dia, jornada)) return 'neutro'
  const externo = dia <= hoje && !!registroExterno?.some(({ inicio, fim }) => dia >= inicio && dia <= fim)
  const inteiras = ausencias.filter(ausencia => !temFaixaDeHorario(ausencia))
  const faltou = inteiras.some(({ status }) => status === 'Falta')
  // Quem chega ao sistema no meio do mês não tem batidas de antes, mas a falta que o DP lançou se desconta.
  if (ehDiaIso(pontoDesde) && pontoDesde > dia && !externo && !lancada && !faltou) return 'neutro'
  const semBatidas = batidas.every(({ desconsiderada }) => desconsiderada)
  if (semBatidas && periodoNaData(escalaZerada, dia)) return 'neutro'

  const entrada = primeiraEntrada(batidas)
  const ferias = emFerias || inteiras.some(deFerias)
  if (lancada) {
    const trabalhou = lancada === 'presente' || lancada === 'atraso'
    if (dia > hoje && (trabalhou || lancada === 'falta')) return 'neutro'
    if (lancada === 'falta' && ferias) return 'atestado'
    if (lancada === 'falta' && folga && entrada === null) return 'folga'
    if (trabalhou && folga && entrada !== null) return 'extra'
    return trabalhou && semBatidas && externo ? 'externo' : lancada
  }
  if (folga && entrada === null) return 'folga'
  if (ferias) return 'atestado'
  if (faltou) return 'falta'
  if (inteiras.some(({ status }) => status === 'Atestado')) return 'atestado'
  if (!jornadaApuravel(jornada)) return 'neutro'
  if (entrada !== null) {
    if (folga) return 'extra'
    const esperada = inicioDoTurno(turno) ?? horaEntrada
    const atraso = atrasoNoDia(dia, entrada, esperada) - minutosJustificados(ausencias, esperada, toleranciaMin)
    return atraso > toleranciaMin ? 'atraso' : 'presente'
  }
  if (!tipoJornada) return 'neutro'
  if (externo) return 'externo'
  // Quem só bateu a saída esteve lá: falta a batida, e não a pessoa. A de antes da hora de entrar é do turno de ontem.
  const deQuemVeio = (batida: Batida) => dia < hoje || atrasoNoDia(dia, instanteDaBatida(batida), horaEntrada) > 0
  if (dia <= hoje && batidasQueContam(batidas).some(deQuemVeio)) return 'presente'
  if (abonamODia(ausencias, comHistorico, dia)) return 'atestado'
  // Ninguém falta a um posto que já fechou: só a falta que alguém lançou.
  if (postoDesativado(calendario, dia)) return 'neutro'
  if (dia < hoje) return comHistorico.semLotacao?.some(({ de, ate }) => de <= dia && dia <= ate) ? 'neutro' : 'falta'
  if (dia > hoje || !horaEntrada) return 'neutro'
  const esperando =
    minutosAposHorario(agora.getTime(), horaEntrada) - minutosJustificados(ausencias, horaEntrada, toleranciaMin)
  if (esperando >= faltaMin) return 'falta'
  return esperando > toleranciaMin ? 'atraso' : 'neutro'
}
