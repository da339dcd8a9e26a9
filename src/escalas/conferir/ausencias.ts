import { type Ausencia, type AusenciasPorDia, ausenciasPorDia } from '@/afastamentos/ausenciasPorDia'
import type { Ferias } from '@/afastamentos/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type PeriodoDasFerias, periodoDasFerias } from '@/folha/ferias/periodos'

export type FeriasConferidas = Pick<Ferias, 'funcionarioId' | 'inicio' | 'status'> & Partial<Pick<Ferias, 'fim'>>

/** As ausências que um médico decidiu. */
export const MOTIVOS_DE_AFASTAMENTO_MEDICO: readonly string[] = [
  'atestado',
  'atestado-odontologico',
  'acidente-trabalho',
  'licenca',
]

const MAXIMO_DE_DIAS_DE_FERIAS = 120

/** Quem escala nem sempre pode ler o motivo: a situação "Atestado" diz o bastante. */
export const motivoDaAusencia = ({ motivo, status }: Pick<Ausencia, 'motivo' | 'status'>): string =>
  motivo?.trim().toLowerCase() || (status === 'Atestado' ? 'atestado' : '')

/** As de uma pessoa. Para escalar, só a recusada não conta: a pendente e a de parte do dia tomam o dia inteiro. */
export const ausenciasDaEscalaPorDia = (ocorrencias: readonly Ausencia[]): AusenciasPorDia =>
  ausenciasPorDia(
    ocorrencias
      .filter(({ aprovacao }) => aprovacao !== 'recusada')
      .map(({ aprovacao: _, horaInicio: __, ...ausencia }) => ausencia),
  )

export const motivosNoDia = (ocorrencias: readonly Ausencia[], dia: Dia): string[] =>
  ausenciasDaEscalaPorDia(ocorrencias).get(dia)?.map(motivoDaAusencia) ?? []

export const feriasNoDia = (ferias: readonly FeriasConferidas[], dia: Dia): PeriodoDasFerias | undefined =>
  ferias.flatMap(uma => periodoDasFerias(uma) ?? []).find(({ inicio, fim }) => inicio <= dia && dia <= fim)

const TIRAM_DA_JORNADA = [...MOTIVOS_DE_AFASTAMENTO_MEDICO, 'ferias', 'suspensao']

/** Os dias em que a jornada prevista da pessoa não conta. */
export function diasAusentes(
  funcionarioId: string,
  ferias: readonly FeriasConferidas[],
  ocorrencias: readonly Ausencia[],
): Set<Dia> {
  const dela = (registro: { funcionarioId: string }) => registro.funcionarioId === funcionarioId
  const dias = new Set<Dia>()
  for (const { inicio, fim } of ferias.filter(dela).flatMap(uma => periodoDasFerias(uma) ?? []))
    for (let dia = inicio, i = 0; dia <= fim && i < MAXIMO_DE_DIAS_DE_FERIAS; dia = somarDias(dia, 1), i++)
      dias.add(dia)
  for (const [dia, ausencias] of ausenciasDaEscalaPorDia(ocorrencias.filter(dela)))
    if (ausencias.some(ausencia => TIRAM_DA_JORNADA.includes(motivoDaAusencia(ausencia)))) dias.add(dia)
  return dias
}

const IMPEDIMENTOS: ReadonlyMap<string, string> = new Map([
  ...MOTIVOS_DE_AFASTAMENTO_MEDICO.map((motivo): [string, string] => [motivo, 'atestado']),
  ['ferias', 'férias'],
  ['acidente-trabalho', 'afastamento por acidente de trabalho'],
  ['licenca', 'licença médica'],
])

const CUIDADOS: ReadonlyMap<string, string> = new Map([
  ['suspensao', 'está com suspensão disciplinar — trabalhar no dia desfaz a punição que a empresa aplicou.'],
  ['folga', 'é folga concedida — trabalhar nela vira hora extra ou dia a compensar.'],
])

export interface AusenciasParaEscalar {
  /** Por que a pessoa não pode trabalhar no dia. */
  ausenciaNoDia: (funcionarioId: string, dia: Dia) => string | null
  /** O que trabalhar no dia desfaz. */
  cuidadoNoDia: (funcionarioId: string, dia: Dia) => string | null
}

export function ausenciasParaEscalar(
  ferias: readonly FeriasConferidas[],
  ocorrencias: readonly Ausencia[],
): AusenciasParaEscalar {
  const feriasDe = agruparPor(ferias, ({ funcionarioId }) => funcionarioId)
  const ocorrenciasDe = agruparPor(ocorrencias, ({ funcionarioId }) => funcionarioId)
  const primeiro = (textos: ReadonlyMap<string, string>, funcionarioId: string, dia: Dia) =>
    motivosNoDia(ocorrenciasDe.get(funcionarioId) ?? [], dia).flatMap(motivo => textos.get(motivo) ?? [])[0] ?? null
  return {
    ausenciaNoDia: (id, dia) => (feriasNoDia(feriasDe.get(id) ?? [], dia) ? 'férias' : primeiro(IMPEDIMENTOS, id, dia)),
    cuidadoNoDia: (id, dia) => primeiro(CUIDADOS, id, dia),
  }
}
