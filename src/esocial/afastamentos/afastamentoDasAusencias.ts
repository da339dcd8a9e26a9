/*
 * Turns a person's absence days into the leave owed to eSocial, or into the reason why none is
 * owed. Days of the same leave code are joined into unbroken periods, after removing those the
 * INSS covers under another code and those on which an illness would begin inside a vacation.
 * Short illness periods are then weighed together with others of the same illness, or against an
 * earlier INSS benefit, before an entry is built. The helpers share one history object, whose
 * absences, zeroed periods and vacations may be missing.
 */
import type { Ferias } from '@/afastamentos/tipos'
import {
  afastamentoAnteriorEm60Dias,
  codigoDeAfastamentoDaEscalaZerada,
  codigoDeAfastamentoDoMotivo,
  DIAS_DA_MESMA_DOENCA,
  DOENCA,
} from '@/cadastro/esocial/codigosDeAfastamento'
import { periodoDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Ausencia, ausenciasPorDia } from '@/escalas/jornada/ausenciasPorDia'
import { normalizarPeriodo, periodoNaData } from '@/escalas/jornada/escalaZerada'
import type { PeriodoZerado } from '@/escalas/tipos'
import { DIAS_PAGOS_PELA_EMPRESA_NO_AFASTAMENTO as DIAS_DA_EMPRESA } from '@/folha/salario/diasDaEmpresa'
import { fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { type AfastamentoComInicio, entradaDoAfastamento, type InicioDoAfastamento } from './entradaDoAfastamento'

/** Dias seguidos do mesmo código, ainda que de atestados diferentes. */
export interface PeriodoDoMotivo {
  /**
   * Group of the first absence on the opening day. The whole period is reported under this one,
   * and the other groups are turned away.
   */
  primeiro: string
  grupos: string[]
  de: Dia
  ate: Dia
  dias: number
  /**
   * Null means nobody answered, which is kept apart from a plain no.
   */
  mesmaDoenca: boolean | null
}

const grupoDe = ({ grupoId }: Ausencia): string => grupoId?.trim() ?? ''

/**
 * The first yes or no found among the absences wins, so one answered day speaks for its whole
 * group.
 */
const respostaDe = (ausencias: readonly Ausencia[]): boolean | null =>
  ausencias.find(({ mesmaDoenca }) => typeof mesmaDoenca === 'boolean')?.mesmaDoenca ?? null

/** O governo recusa dois afastamentos no mesmo dia: no que o INSS concedeu como acidente, o atestado de doença acaba na véspera. */
function diasDoMotivo(codigo: string, ausencias: readonly Ausencia[], inss: readonly PeriodoZerado[]) {
  // Zeroed periods whose reason has no leave code ('') are ignored, so they take no days from the
  // certificate.
  const deOutroCodigo = inss.filter(({ motivo }) => ![codigo, ''].includes(codigoDeAfastamentoDaEscalaZerada(motivo)))
  return [...ausenciasPorDia(ausencias)]
    .filter(([dia]) => !periodoNaData(deOutroCodigo, dia))
    .sort(([a], [b]) => a.localeCompare(b))
}

function periodosDoMotivo(
  codigo: string,
  { daPessoa = [], inss = [], ferias = [] }: HistoricoDaPessoa,
): PeriodoDoMotivo[] {
  // Compared by code and not by reason, so two reasons that share a code join into one period.
  const doCodigo = daPessoa.filter(({ motivo }) => codigoDeAfastamentoDoMotivo(motivo) === codigo)
  const deFerias = ferias.flatMap(umas => periodoDasFerias(umas) ?? [])
  const periodos: PeriodoDoMotivo[] = []
  for (const [dia, doDia] of diasDoMotivo(codigo, doCodigo, inss)) {
    // A doença não interrompe as férias: a que começa nelas só é afastamento depois de acabarem.
    const comeca = periodos.at(-1)?.ate !== somarDias(dia, -1)
    // Skips a day only when it would open a period. With vacation from 1 to 30 April, an illness
    // from 20 April opens on 1 May, while one that began on 31 March runs on through the vacation
    // unbroken.
    if (comeca && deFerias.some(({ inicio, fim }) => inicio <= dia && dia <= fim)) continue
    // Absences without a group get a key of their own day, so unrelated ones don't pass for the
    // same group.
    const grupos = doDia.map(ausencia => grupoDe(ausencia) || `dia:${dia}`)
    const primeiro = grupos[0]!
    if (comeca) {
      // Looks through all days of the opening group, since the answer may sit on a day other than
      // the first.
      const mesmaDoenca = respostaDe(doCodigo.filter(ausencia => grupoDe(ausencia) === primeiro))
      periodos.push({ primeiro, grupos: [], de: dia, ate: dia, dias: 0, mesmaDoenca })
    }
    const atual = periodos.at(-1)!
    // Days arrive in date order, so moving the end forward is enough. The Set keeps a group that
    // spans many days from being listed again.
    Object.assign(atual, { ate: dia, dias: atual.dias + 1, grupos: [...new Set([...atual.grupos, ...grupos])] })
  }
  return periodos
}

export interface SomaDaMesmaDoenca {
  grupos: { grupoId: string; de: Dia; ate: Dia; infoMesmoMtv: 'S' | null }[]
  total: number
}

/**
 * The yes must be on the later period, and the window runs from the end of the earlier one. A
 * period with no predecessor continues nothing, which also stops the backward walk at the start of
 * the list.
 */
const continua = (periodo: PeriodoDoMotivo | undefined, anterior: PeriodoDoMotivo | undefined): boolean =>
  !!periodo?.mesmaDoenca && !!anterior && periodo.de <= somarDias(anterior.ate, DIAS_DA_MESMA_DOENCA)

/** O afastamento que só se lançou na escala zerada, como se o atestado dele também se tivesse registrado. */
function atestadoDoPeriodo(periodo: PeriodoZerado): Ausencia[] {
  const { id, motivo } = periodo
  const datas = normalizarPeriodo(periodo)
  if (!datas || codigoDeAfastamentoDaEscalaZerada(motivo) !== DOENCA) return []
  const { inicio: data, fim } = datas
  // An open period is given just enough length to pass the company's days by itself: with 15 of
  // them, a start on 1 April ends on 16 April, 16 days counting both ends.
  const dataFim = fim ?? somarDias(data, DIAS_DA_EMPRESA)
  // The period's id serves as the group, so the series can be looked up by it as by a
  // certificate's group.
  return [{ id, funcionarioId: '', grupoId: id, data, dataFim, status: 'Atestado', motivo: 'atestado' }]
}

/** A série da mesma doença a que o atestado pertence, se ela passa dos dias da empresa. */
export function somaDaMesmaDoenca(grupoId: string, historico: HistoricoDaPessoa): SomaDaMesmaDoenca | null {
  const { daPessoa = [], inss = [], ferias } = historico
  // A resposta pode estar no atestado ou na escala zerada: vale a mesma que na folha.
  const fatos = inss.length ? fatosDeAfastamento({ ausencias: daPessoa, periodos: inss, ferias }) : []
  // Matches on the first day of the period. A no from payroll also prevails; the certificate's own
  // answer is used when payroll has none.
  const respostaNaFolha = (dia: Dia) => fatos.find(um => um.codMotAfast === DOENCA && um.inicio === dia)?.mesmaDoenca
  const periodos = periodosDoMotivo(DOENCA, {
    ...historico,
    daPessoa: [...daPessoa, ...inss.flatMap(atestadoDoPeriodo)],
  }).map(periodo => ({ ...periodo, mesmaDoenca: respostaNaFolha(periodo.de) ?? periodo.mesmaDoenca }))
  const deste = periodos.findIndex(({ grupos }) => grupos.includes(grupoId))
  if (deste < 0) return null
  let abre = deste
  // Walks back neighbour by neighbour to find the opening, but the loop below measures each
  // candidate against that opening. With periods on days 1–6, 40–45 and 67–72, the window from day
  // 6 ends on day 66, so the third is left out.
  while (continua(periodos[abre], periodos[abre - 1])) abre--
  let fecha = abre
  while (continua(periodos[fecha + 1], periodos[abre])) fecha++
  const serie = periodos.slice(abre, fecha + 1)
  const total = serie.reduce((soma, { dias }) => soma + dias, 0)
  // No series if it has a single period, if the walk forward did not reach the one asked about, or
  // if the sum stays within the company's days: 10 and 8 make 18 and pass, 6 and 6 make 12 and
  // don't.
  if (serie.length < 2 || deste > fecha || total <= DIAS_DA_EMPRESA) return null
  return {
    grupos: serie.map(({ primeiro, de, ate }, i) => ({ grupoId: primeiro, de, ate, infoMesmoMtv: i ? 'S' : null })),
    total,
  }
}

/**
 * Needs a yes to the same illness as well as an earlier benefit in the window. Zeroed periods
 * without usable dates are left out of the comparison.
 */
export function recaidaDeAuxilio(inicio: Dia, mesmaDoenca: boolean | null, inss: readonly PeriodoZerado[]): boolean {
  const auxilios = inss.flatMap(periodo => {
    const datas = normalizarPeriodo(periodo)
    return datas ? { ...datas, codMotAfast: codigoDeAfastamentoDaEscalaZerada(periodo.motivo) } : []
  })
  return !!mesmaDoenca && !!afastamentoAnteriorEm60Dias({ inicio, codMotAfast: DOENCA }, auxilios)
}

/**
 * Holds either the entry or the reason. Declaring the other as undefined lets callers read both
 * fields without narrowing first.
 */
export type AfastamentoOuMotivo =
  { entrada: AfastamentoComInicio; motivo?: undefined } | { entrada?: undefined; motivo: string }

export interface HistoricoDaPessoa {
  /**
   * The person's other absences, needed to see what touches or precedes a certificate. Without
   * them, afastamentoDasAusencias judges the given absences alone.
   */
  daPessoa?: readonly Ausencia[]
  /** As escalas zeradas. */
  inss?: readonly PeriodoZerado[]
  ferias?: readonly Ferias[]
}

export const SO_DIAS_DE_FERIAS = 'Todos os dias deste afastamento são de férias: ao eSocial só vão os que passem delas.'

export const VAI_PELA_ESCALA_ZERADA =
  'Este atestado faz parte de um afastamento pelo INSS: ele vai ao eSocial pela escala zerada.'

function porQueNaoEAfastamento(ausencias: readonly Ausencia[], dias: number): string | null {
  const motivo = ausencias[0]?.motivo
  // Comes first because an empty list also lands here, with no reason to compare.
  if (!dias) return 'A ausência não tem nenhum dia válido.'
  if (ausencias.some(outra => outra.motivo !== motivo))
    return 'Os dias desta ausência têm motivos diferentes — registre o afastamento pela Central.'
  if (motivo === 'ferias') return 'Férias vão ao eSocial pelo registro de férias (que tem o período aquisitivo).'
  return codigoDeAfastamentoDoMotivo(motivo)
    ? null
    : 'Este motivo de ausência não é afastamento no eSocial (falta, folga, suspensão) ou precisa do código — escolha pela Central.'
}

/** O afastamento que os dias de um atestado devem ao governo, ou por que não devem nenhum. */
export function afastamentoDasAusencias(
  ausencias: readonly Ausencia[],
  ficha: Funcionario,
  empresaId: string,
  historico: HistoricoDaPessoa = {},
): AfastamentoOuMotivo {
  const { daPessoa = [], inss = [] } = historico
  const motivo = porQueNaoEAfastamento(ausencias, ausenciasPorDia(ausencias).size)
  if (motivo) return { motivo }
  const grupoId = grupoDe(ausencias[0]!)
  const codMotAfast = codigoDeAfastamentoDoMotivo(ausencias[0]!.motivo)
  // Counted again after removing the days the INSS granted under another code. If none is left,
  // the zeroed schedule alone reports the leave.
  const dias = diasDoMotivo(codMotAfast, ausencias, inss).map(([dia]) => dia)
  if (!dias.length) return { motivo: VAI_PELA_ESCALA_ZERADA }
  const periodo = periodosDoMotivo(codMotAfast, historico).find(({ grupos }) => grupos.includes(grupoId))
  if (!periodo && daPessoa.length) return { motivo: SO_DIAS_DE_FERIAS }
  // Just the opening group yields an entry; otherwise two certificates back to back would report
  // the same leave twice.
  if (periodo && periodo.primeiro !== grupoId)
    return {
      motivo: `Este atestado continua o afastamento que começou em ${diaBr(periodo.de)} (sem dia de volta entre eles): é o MESMO afastamento, e ele vai ao eSocial uma vez só, pelo primeiro atestado, com o período inteiro.`,
    }
  const { de, ate, mesmaDoenca } = periodo ?? { de: dias[0]!, ate: dias.at(-1)!, mesmaDoenca: respostaDe(ausencias) }
  const inicio: InicioDoAfastamento = { dtIniAfast: de, codMotAfast }
  // Both ends count: 1 to 16 April is 15 days apart, so 16 days long.
  const duracao = diasEntre(de, ate)! + 1
  // The threshold is for illness alone; a work accident goes even with one day. An illness longer
  // than the company's days skips this block and so carries no same-illness mark.
  if (codMotAfast === DOENCA && duracao <= DIAS_DA_EMPRESA) {
    const naSerie = somaDaMesmaDoenca(grupoId, historico)?.grupos.find(grupo => grupo.grupoId === grupoId)
    if (!naSerie && !recaidaDeAuxilio(de, mesmaDoenca, inss))
      return {
        motivo: `Atestado de ${duracao} dia(s): até 15 dias não vai ao eSocial (os 15 primeiros dias são da empresa) — a menos que seja a mesma doença de outros atestados em 60 dias somando mais de 15, ou do retorno de um auxílio-doença em 60 dias (MOS do S-2230, item 5.1); nesses casos, responda "mesma doença" no atestado.`,
      }
    // The opening period of a series goes unmarked and the later ones get 'S'. A relapse outside a
    // series is marked too, since what it continues is the INSS benefit.
    if (!naSerie || naSerie.infoMesmoMtv) inicio.infoMesmoMtv = 'S'
  }
  const transito = ausencias.find(({ acidenteTransito }) => acidenteTransito)?.acidenteTransito
  // Other values are left out of the entry instead of being sent.
  if (transito && /^[123]$/.test(transito)) inicio.tpAcidTransito = transito
  return { entrada: entradaDoAfastamento(ficha, empresaId, 'ausencia', inicio, ate) }
}
