import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { horaDoInstante, instanteDoDia } from '@/data/calendario/fuso'
import { minutosDoHorario } from '../jornada/escala'
import { MINUTOS_DO_DIA } from '../jornada/horas'
import type { Turno } from '../tipos'

export const MS_POR_MINUTO = 60_000
export const MS_POR_HORA = 60 * MS_POR_MINUTO

/** Quem escreve para a mesma pessoa, no mesmo posto e no mesmo dia, cai no mesmo documento. */
export const idDoTurno = (postoId: string, dia: Dia, funcionarioId: string): string =>
  `${postoId}_${dia}_${funcionarioId}`

export const turnoPublicado = ({ estado }: Pick<Turno, 'estado'>): boolean => !!estado && estado !== 'nao-publicado'

/** O que alguém escalou, recusou ou marcou à mão não é da escala, e ela não o leva. */
export const soVeioDaEscala = ({ origem, estado, presencaManual, coberturaDoRelogio }: Turno): boolean =>
  origem !== 'avulso' && estado !== 'recusado' && !presencaManual && !coberturaDoRelogio

/** O freelancer que se escalou por nome: o relógio do posto não o aceita. */
export const cobrePorDiaria = ({ origem, vinculo }: Pick<Turno, 'origem' | 'vinculo'>): boolean =>
  origem === 'avulso' && vinculo === 'freelancer'

/** Diz-se a quem devolve alguém ao posto: a lotação volta, os turnos que saíram com ela, não. */
export const PUBLIQUE_DE_NOVO = 'Os turnos já publicados saíram: publique o período de novo.'

/** O mesmo, onde não se sabe se os havia. Sem turno publicado, ninguém ouve que a pessoa não veio. */
export const SE_JA_SE_PUBLICOU = 'Se o período já foi publicado, publique-o de novo.'

export function horasDoTurno(horario: string | null | undefined): { entrada: string; saida: string } {
  const [entrada = '', saida = ''] = (horario ?? '').split(/[–-]/).map(hora => hora.trim())
  return { entrada, saida }
}

/** Nulo quando não se lê o dia ou a hora de entrada. */
export function inicioDoTurno({ data, horario }: Pick<Turno, 'data' | 'horario'>): number | null {
  const entrada = minutosDoHorario(horasDoTurno(horario).entrada)
  return entrada === null || !ehDiaIso(data) ? null : instanteDoDia(data, entrada)
}

/** Sem horas que se leiam, o fim do dia. */
export function fimDoTurno({ data, horario }: Pick<Turno, 'data' | 'horario'>): number {
  const [entrada = null, saida = null] = Object.values(horasDoTurno(horario)).map(minutosDoHorario)
  if (entrada === null || saida === null) return instanteDoDia(data, MINUTOS_DO_DIA)
  return instanteDoDia(data, saida > entrada ? saida : saida + MINUTOS_DO_DIA)
}

/** Sem hora que se leia, conta a do começo do dia. */
export const porComecar = (turno: Pick<Turno, 'data' | 'horario'>, ms: number): boolean =>
  (inicioDoTurno(turno) ?? instanteDoDia(turno.data, 0)) > ms

export type PresencaDoTurno = 'confirmada' | 'nao-apareceu' | 'chegou-atrasado' | 'sem-fonte'

export const rotulosDaPresenca: Readonly<Record<PresencaDoTurno, string>> = {
  confirmada: 'Presença confirmada',
  'nao-apareceu': 'Não apareceu',
  'chegou-atrasado': 'Chegou atrasado',
  'sem-fonte': 'Sem como confirmar a presença',
}

type Carimbos = Pick<Turno, 'presencaManual' | 'semComparecimento' | 'semFonteDePresenca'>

export function presencaDoTurno(turno: Carimbos | null | undefined): PresencaDoTurno | null {
  if (turno?.presencaManual) return 'confirmada'
  if (turno?.semComparecimento) return turno.semComparecimento.chegouEm ? 'chegou-atrasado' : 'nao-apareceu'
  return turno?.semFonteDePresenca ? 'sem-fonte' : null
}

/** O mesmo por palavras. Quem bateu noutro posto não está neste, mas apareceu. */
export function textoDaPresenca(turno: Carimbos): string | null {
  const presenca = presencaDoTurno(turno)
  const noutro = presenca === 'nao-apareceu' && turno.semComparecimento?.noutroPostoEm
  return noutro ? `Bateu noutro posto às ${horaDoInstante(noutro)}` : presenca && rotulosDaPresenca[presenca]
}
