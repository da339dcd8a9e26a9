import { type Dia, diaDaSemana } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import {
  batidasQueContam,
  instanteDaBatida,
  MS_POR_MINUTO,
  type OpcoesDoResumo,
  regrasDoDia,
  resumirTurno,
  type TurnoDeBatidas,
} from '@/escalas/batidas/turnosDeBatidas'
import { folgaNaData } from '@/escalas/jornada/jornadaPorData'

const TOLERANCIA_DO_DIA_MIN = 10

/** CLT, art. 58, § 1º: até aqui, nem é extra nem se desconta; passando, conta tudo. */
export const naTolerancia = (minutos: number): boolean => Math.abs(minutos) <= TOLERANCIA_DO_DIA_MIN

export const LIMITE_DIARIO_DE_EXTRA_MIN = 120

/** Da primeira à última batida de um turno fechado. */
export interface IntervaloTrabalhado {
  inicioMs: number
  fimMs: number
}

export interface DiaTrabalhado extends IntervaloTrabalhado {
  dia: Dia
  /** Já sem o intervalo; ausente, vale o tempo entre as duas batidas. */
  trabalhadoMin?: number
  /** Numa folga, emendado à jornada da véspera ou do dia seguinte: é dobra, e não deve outra jornada. */
  dobra?: true
}

export interface ExtraDoDia {
  dia: Dia
  minutosTrabalhados: number
  minutosPrevistos: number
  minutosExtras: number
  domingoOuFeriado: boolean
  acimaDoLimite: boolean
}

/** Como no espelho de ponto, os segundos não contam. */
export const minutosDoIntervalo = ({ inicioMs, fimMs }: IntervaloTrabalhado): number =>
  Number.isFinite(inicioMs + fimMs)
    ? Math.max(0, Math.floor(fimMs / MS_POR_MINUTO) - Math.floor(inicioMs / MS_POR_MINUTO))
    : 0

type Escala = Parameters<typeof folgaNaData>[0]

const ehDobra = ({ dia, emendadoEm }: TurnoDeBatidas, escala: Escala): boolean =>
  !!emendadoEm && folgaNaData(escala, dia, false) && emendadoEm.some(outro => !folgaNaData(escala, outro, false))

export function turnosDasBatidas(
  turnos: readonly TurnoDeBatidas[],
  regras?: OpcoesDoResumo,
  escala: Escala = {},
): DiaTrabalhado[] {
  const porDia = agruparPor(turnos, ({ dia }) => dia)
  return turnos
    .filter(({ aberto, marks }) => !aberto && marks.length > 1)
    .map(turno => {
      const contam = batidasQueContam(turno.marks)
      return {
        dia: turno.dia,
        inicioMs: instanteDaBatida(contam[0]!),
        fimMs: instanteDaBatida(contam.at(-1)!),
        trabalhadoMin: resumirTurno(turno, regrasDoDia(porDia.get(turno.dia)!, regras)).trabalhadoMin,
        ...(ehDobra(turno, escala) && { dobra: true }),
      }
    })
}

export const minutosTrabalhadosEm = (turno: DiaTrabalhado): number => {
  const { trabalhadoMin = Number.NaN } = turno
  return Number.isFinite(trabalhadoMin) ? Math.max(0, Math.round(trabalhadoMin)) : minutosDoIntervalo(turno)
}

/** A jornada é do dia: quem volta para um segundo turno, ou dobra o plantão, não a deve duas vezes. */
export const juntarTurnosDoDia = (turnos: readonly DiaTrabalhado[]): DiaTrabalhado[] =>
  [...agruparPor(turnos, ({ dia }) => dia).values()].map(doDia => ({
    ...doDia[0]!,
    fimMs: doDia.at(-1)!.fimMs,
    trabalhadoMin: somaDe(doDia, minutosTrabalhadosEm),
    ...(doDia.some(({ dobra }) => dobra) && { dobra: true }),
  }))

export function extraDoDia(turno: DiaTrabalhado, jornadaMin: number, feriados?: ReadonlySet<Dia>): ExtraDoDia {
  const { dia, dobra } = turno
  const minutosPrevistos = dobra ? 0 : jornadaMin
  const minutosTrabalhados = minutosTrabalhadosEm(turno)
  const excesso = minutosTrabalhados - minutosPrevistos
  const minutosExtras = naTolerancia(excesso) ? 0 : Math.max(0, excesso)
  return {
    dia,
    minutosTrabalhados,
    minutosPrevistos,
    minutosExtras,
    // O dia da escala, e não o do relógio: quem entra às 23:57 de sábado para a jornada da meia-noite trabalha no domingo.
    domingoOuFeriado: diaDaSemana(dia) === 0 || !!feriados?.has(dia),
    acimaDoLimite: minutosExtras > LIMITE_DIARIO_DE_EXTRA_MIN,
  }
}
