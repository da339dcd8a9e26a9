/*
 * Turns a person's zeroed periods, absences and vacations into what they change in one year of the
 * 13th salary. buscasDosAfastados describes the queries, leitorDosAfastados indexes their results
 * by person, and afastadaNoAno reduces them to day counts per period and month.
 * frasesDoInssNoDecimo takes those counts and puts them into words. mesesSemTrabalho starts from
 * the same facts but asks the salary rules, month by month, whether anything was left to the
 * company.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import { type Dia, diasDoMes, type Mes, montarDia, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { pluralizar } from '@/data/texto/basico'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { type Ausencia, MAXIMO_DE_DIAS_DA_AUSENCIA } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarPeriodo } from '@/escalas/jornada/escalaZerada'
import type { EscalaZerada, PeriodoZerado } from '@/escalas/tipos'
import {
  type AfastamentoNoAno,
  type AnoDeContrato,
  type ContratoNoAno,
  MESES_DO_ANO,
  mesDe,
  mesesDeContrato,
} from '@/folha/decimo/avos'
import { AVOS_DO_MES } from '@/folha/salario/avosDoMes'
import {
  DIAS_DO_SALARIO_MATERNIDADE,
  diaZerado,
  efeitoDaEscalaZeradaNoSalario,
} from '@/folha/salario/escalaZeradaSalario'
import { type ContagensPorPeriodo, fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { periodosDeFeriasDe } from '@/ponto/frequencia/frequenciaDaPessoa'
import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '../tipos'

export interface RegistrosDosAfastados {
  zeradas: readonly EscalaZerada[]
  /** Os atestados que vêm antes do INSS já gastaram os dias da empresa. */
  ausencias: readonly Ocorrencia[]
  motivos: readonly DetalheDaOcorrencia[]
  ferias: readonly Ferias[]
}

/** De todos, ou só de algumas pessoas. */
export function buscasDosAfastados(ano: number, pessoas?: string[]): Record<keyof RegistrosDosAfastados, Busca> {
  // Only an undefined pessoas asks for everybody; an empty list still adds the filter.
  const busca = (colecao: string, ...filtros: Filtro[]): Busca => ({
    colecao,
    filtros: pessoas ? [['funcionarioId', 'in', pessoas], ...filtros] : filtros,
  })
  const primeiro = montarDia(ano, 1, 1)
  // The window opens MAXIMO_DE_DIAS_DA_AUSENCIA days before January 1, so that a record begun in
  // the previous year and still running in this one is fetched too.
  const doAno = (campo: string): Filtro[] => [
    [campo, '>=', somarDias(primeiro, -MAXIMO_DE_DIAS_DA_AUSENCIA)],
    [campo, '<=', montarDia(ano, 12, 31)],
  ]
  return {
    // Uma licença prolongada com outro lançamento conta os dias desde o primeiro.
    zeradas: busca('escalas_zeradas', ['fimBusca', '>=', somarDias(primeiro, -DIAS_DO_SALARIO_MATERNIDADE)]),
    ausencias: busca('ocorrencias', ...doAno('data')),
    motivos: busca('ocorrencias_detalhe', ...doAno('data')),
    ferias: busca('ferias', ...doAno('inicio')),
  }
}

export interface Afastamentos {
  periodos: readonly PeriodoZerado[]
  ausencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  /** Como em `fatosDeAfastamento`. */
  contagens?: ContagensPorPeriodo | undefined
}

/** Dos dias do ano, os que a guia devolve à empresa e os que ela não paga. */
export function afastadaNoAno(
  afastamentos: Afastamentos,
  { ano, admissao, desligamento }: ContratoNoAno,
): { diasDeMaternidade: number; afastamentos: AfastamentoNoAno[] } {
  const { periodos } = afastamentos
  // With no zeroed period there is no day to classify, so the walk through the year is skipped.
  if (!periodos.length) return { diasDeMaternidade: 0, afastamentos: [] }
  const fatos = fatosDeAfastamento(afastamentos)
  // Walks every day of the twelve months; a day for which diaZerado gives nothing becomes an empty
  // list, and flatMap drops it.
  const dias = MESES_DO_ANO.flatMap(mes => {
    const competencia = montarDia(ano, mes, 1).slice(0, 7)
    const doMes = { competencia, periodos, fatos, admissao, desligamento }
    return diasDoMes(competencia).flatMap(dia => diaZerado(dia, doMes) ?? [])
  })
  // Null marks a day that none of these payers covers, and the filter below removes it. The
  // extension has the same type as maternity leave, but its days stay out of diasDeMaternidade,
  // which counts only those paid as 'maternidade'.
  const tipoDe = ({ paga, periodo }: (typeof dias)[number]): AfastamentoNoAno['tipo'] | null => {
    if (paga === 'maternidade' || paga === 'prorrogacao') return 'maternidade'
    if (paga === 'ninguem') return 'licenca'
    return paga === 'inss' ? (periodo.motivo === 'inss-acidente' ? 'acidente' : 'inss') : null
  }
  // Days are grouped by their period object, so two periods with equal dates stay apart. The
  // filter leaves only days that have a type, which is why the assertions on the first day hold.
  return {
    diasDeMaternidade: dias.filter(({ paga }) => paga === 'maternidade').length,
    afastamentos: [...agruparPor(dias.filter(tipoDe), ({ periodo }) => periodo).entries()].map(
      ([periodo, doPeriodo]) => {
        // Ten days in March and five in April become { 3: 10, 4: 5 }; a month without days has no
        // key.
        const porMes = agruparPor(doPeriodo, ({ dia }) => mesDe(dia))
        return {
          ...normalizarPeriodo(periodo)!,
          tipo: tipoDe(doPeriodo[0]!)!,
          dias: Object.fromEntries([...porMes].map(([mes, deles]) => [mes, deles.length])),
        }
      },
    ),
  }
}

/** Os meses que um afastamento, ou a licença-maternidade, tomou inteiros. */
export function mesesSemTrabalho(afastamentos: Afastamentos, meses: readonly Mes[]): Mes[] {
  const { periodos, ferias } = afastamentos
  const fatos = fatosDeAfastamento(afastamentos)
  const deFerias = periodosDeFeriasDe(ferias).map(({ inicio, fim }) => ({ de: inicio, ate: fim }))
  return meses.filter(competencia => {
    const mes = { competencia, periodos, fatos, ferias: deFerias }
    const { avosNaoPagos, avosDeMaternidade, avosDeProrrogacao } = efeitoDaEscalaZeradaNoSalario(mes)
    // The three shares must fill the month together: if one share remains for the company to pay,
    // the month does not count as taken.
    return avosNaoPagos + avosDeMaternidade + avosDeProrrogacao === AVOS_DO_MES
  })
}

/** O que houve no ano com quem se pedir. */
export function leitorDosAfastados(registros: RegistrosDosAfastados) {
  const zeradas = porPessoa(registros.zeradas)
  const ausencias = porPessoa(registros.ausencias)
  const ferias = porPessoa(registros.ferias)
  const motivos = mapaPorId(registros.motivos)
  // The detail is spread first, so the absence wins wherever both have the same field, and an
  // absence without detail passes unchanged. A person without records gets empty lists, hence zero
  // days.
  return (funcionarioId: string, contrato: ContratoNoAno) =>
    afastadaNoAno(
      {
        periodos: zeradas.get(funcionarioId) ?? [],
        ausencias: (ausencias.get(funcionarioId) ?? []).map(ausencia => ({ ...motivos.get(ausencia.id), ...ausencia })),
        ferias: ferias.get(funcionarioId) ?? [],
      },
      contrato,
    )
}

function quando({ inicio, fim }: AfastamentoNoAno, ano: number): string {
  // ISO dates sort as text, so the second of the pair is the later one: a leave begun on
  // 2023-11-10 is told, for 2024, as starting on 2024-01-01. The end is cut the same way, taking
  // the earlier of fim and December 31.
  const desde = [inicio, montarDia(ano, 1, 1)].sort()[1]!
  const ultimo: Dia = ultimoDiaDoMes(`${ano}-12`)
  return fim
    ? `Esteve no INSS de ${diaEMes(desde)} a ${diaBr([fim, ultimo].sort()[0])}`
    : `Está no INSS desde ${diaBr(desde)}`
}

/** O que os afastamentos pelo INSS mudaram no 13º, ou não mudaram por serem de um acidente. */
export function frasesDoInssNoDecimo({ afastamentos = [], ...contrato }: AnoDeContrato): string[] {
  // Asks the count of contract months which ones the given leaves take away, so that the sentences
  // agree with the avos.
  const tirados = (quais: readonly AfastamentoNoAno[]) =>
    mesesDeContrato({ ...contrato, afastamentos: quais }).afastados
  // O mês que dois afastamentos seguidos dividem é do primeiro.
  const doPrimeiro = agruparPor(tirados(afastamentos), mes =>
    afastamentos.find(({ tipo, dias }) => tipo === 'inss' && dias[mes]),
  )
  return afastamentos.flatMap(afastamento => {
    // An accident takes no month away, so it is tried again as an ordinary 'inss' leave: the
    // sentence appears only if it would then have cost some month.
    if (afastamento.tipo === 'acidente')
      return tirados([{ ...afastamento, tipo: 'inss' }]).length
        ? `${quando(afastamento, contrato.ano)} por acidente de trabalho: os meses contam.`
        : []
    // Only the months credited to this leave are counted, so a month shared by two leaves is not
    // announced twice.
    const meses = doPrimeiro.get(afastamento)?.length
    return meses
      ? `${quando(afastamento, contrato.ano)}: o abono de ${pluralizar(meses, 'mês', 'meses')} é do INSS, e não está aqui.`
      : []
  })
}
