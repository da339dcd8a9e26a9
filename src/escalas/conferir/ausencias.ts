import type { Ferias } from '@/afastamentos/tipos'
import { type PeriodoDasFerias, periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Ausencia, type AusenciasPorDia, ausenciasPorDia, temFaixaDeHorario } from '../jornada/ausenciasPorDia'
import { motivoDaAusencia } from '../jornada/motivosDeAusencia'

export type FeriasConferidas = Pick<Ferias, 'funcionarioId' | 'inicio' | 'status'> & Partial<Pick<Ferias, 'fim'>>

interface AfastamentoMedico {
  /** "Está afastado(a) por…" */
  afastadoPor: string
  /** "Está de…" */
  estaDe: string
}

/** As ausências que um médico decidiu. */
export const AFASTAMENTOS_MEDICOS: ReadonlyMap<string, AfastamentoMedico> = new Map([
  ['atestado', { afastadoPor: 'atestado médico', estaDe: 'atestado' }],
  ['atestado-odontologico', { afastadoPor: 'atestado do dentista', estaDe: 'atestado' }],
  ['acidente-trabalho', { afastadoPor: 'acidente de trabalho', estaDe: 'afastamento por acidente de trabalho' }],
  ['licenca', { afastadoPor: 'licença médica', estaDe: 'licença médica' }],
])

const MAXIMO_DE_DIAS_DE_FERIAS = 120

/** Quem escala nem sempre pode ler o motivo: a situação "Atestado" diz o bastante. */
const idDoMotivo = ({ motivo, status }: Pick<Ausencia, 'motivo' | 'status'>): string =>
  motivo?.trim().toLowerCase() || (status === 'Atestado' ? 'atestado' : '')

/** O luto, o casamento, a doação de sangue: o nome da licença que a lei garante; nulo para as outras ausências. */
export function licencaDaLei(motivo: string): string | null {
  const { grupo, rotulo, foraDaEscala } = motivoDaAusencia(motivo)
  return grupo === 'lei' && foraDaEscala && !AFASTAMENTOS_MEDICOS.has(motivo) ? rotulo : null
}

/** As de uma pessoa. Para escalar, só a recusada não conta: a pendente e a de parte do dia tomam o dia inteiro. */
export const ausenciasDaEscalaPorDia = (ocorrencias: readonly Ausencia[]): AusenciasPorDia =>
  ausenciasPorDia(
    ocorrencias
      .filter(({ aprovacao }) => aprovacao !== 'recusada')
      .map(({ aprovacao: _, horaInicio: __, ...ausencia }) => ausencia),
  )

/** Quem foi à Justiça de manhã trabalha à noite: a licença da lei que se lançou em horas não toma o dia. */
const motivosPorDia = (ocorrencias: readonly Ausencia[]): Map<Dia, string[]> => {
  const queTomamODia = ocorrencias.filter(uma => !temFaixaDeHorario(uma) || !licencaDaLei(idDoMotivo(uma)))
  return new Map([...ausenciasDaEscalaPorDia(queTomamODia)].map(([dia, doDia]) => [dia, doDia.map(idDoMotivo)]))
}

export const motivosNoDia = (ocorrencias: readonly Ausencia[], dia: Dia): string[] =>
  motivosPorDia(ocorrencias).get(dia) ?? []

export const feriasNoDia = (ferias: readonly FeriasConferidas[], dia: Dia): PeriodoDasFerias | undefined =>
  ferias.flatMap(uma => periodoDasFerias(uma) ?? []).find(({ inicio, fim }) => inicio <= dia && dia <= fim)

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
  for (const [dia, motivos] of motivosPorDia(ocorrencias.filter(dela)))
    if (motivos.some(motivo => motivoDaAusencia(motivo).foraDaEscala)) dias.add(dia)
  return dias
}

const impedimento = (motivo: string): string | null | undefined =>
  motivo === 'ferias' ? 'férias' : (AFASTAMENTOS_MEDICOS.get(motivo)?.estaDe ?? (licencaDaLei(motivo) && 'licença'))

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
  const primeiro = (texto: (motivo: string) => string | null | undefined, funcionarioId: string, dia: Dia) =>
    motivosNoDia(ocorrenciasDe.get(funcionarioId) ?? [], dia).flatMap(motivo => texto(motivo) ?? [])[0] ?? null
  return {
    ausenciaNoDia: (id, dia) => (feriasNoDia(feriasDe.get(id) ?? [], dia) ? 'férias' : primeiro(impedimento, id, dia)),
    cuidadoNoDia: (id, dia) => primeiro(motivo => CUIDADOS.get(motivo), id, dia),
  }
}
