/*
 * Turns a list of leads into the sales figures: forecast, stage conversion, results by group and
 * the general summary. Nothing is stored between calls, and each function goes through the list it
 * is given. Money stays in whole centavos, and percentages have one decimal, or null when there is
 * nothing to divide by. The current stage tells open, won and lost leads apart, and only the
 * conversion and the winning time look at the past events.
 */
import {
  ETAPAS_ABERTAS,
  ETAPAS_DO_FUNIL,
  type EtapaAberta,
  type EtapaDoFunil,
  type Oportunidade,
} from '@/cadastro/clientes/lead/tipos'
import { type Dia, diasEntre, type Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto } from '@/data/texto/basico'
import { estaAberto, etapaAberta } from './etapas'
import { naJanela } from './filtros'

/** O documento `config/comercial`. */
export interface ConfigComercial {
  /**
   * Percentages from 0 to 100. A stage that is missing or out of range falls back to the fixed
   * table below.
   */
  probabilidades?: Partial<Record<EtapaDoFunil, number>>
}

/**
 * Whole percentages, not fractions. The type demands an entry for each open stage, so a new one
 * does not compile until it gets its chance here.
 */
export const PROBABILIDADE_DA_ETAPA: Record<EtapaAberta, number> = {
  Lead: 10,
  Contato: 20,
  Visita: 35,
  Proposta: 50,
  Negociação: 70,
}

/**
 * NaN fails both comparisons and is refused too, while 0 is a valid choice.
 */
const ehPercentual = (valor: unknown): valor is number => typeof valor === 'number' && valor >= 0 && valor <= 100

/**
 * The final stages are settled first, so a percentage left on a lead that has since closed does
 * not count.
 */
export function probabilidadeDoLead(
  { etapa, probabilidadePct }: Pick<Oportunidade, 'etapa' | 'probabilidadePct'>,
  cfg: ConfigComercial | null | undefined,
): number {
  if (etapa === 'Ganhou') return 100
  if (!etapaAberta(etapa)) return 0
  // Goes from the most specific to the most general. A 0 typed on the lead is accepted and does
  // not fall through to the stage's value.
  return [probabilidadePct, cfg?.probabilidades?.[etapa], PROBABILIDADE_DA_ETAPA[etapa]].find(ehPercentual) ?? 0
}

/**
 * A lead without an estimate still counts as a lead, with a value of zero.
 */
const valorDe = ({ valorEstimadoCentavos = 0 }: Oportunidade) => valorEstimadoCentavos

/** Com uma casa decimal; nulo quando não há de que tirar a parte. */
const parte = (parcela: number, total: number) => (total ? Math.round((parcela * 1000) / total) / 10 : null)

export interface MesDaPrevisao {
  mes: Mes
  quantidade: number
  totalCentavos: number
  ponderadoCentavos: number
}

export interface PrevisaoDeFechamento {
  totalCentavos: number
  /** Cada valor pela chance de fechar. */
  ponderadoCentavos: number
  /**
   * The part of the total from leads without an expected date. Added to the totals of the months,
   * it gives totalCentavos.
   */
  semDataCentavos: number
  porMes: MesDaPrevisao[]
}

/**
 * Only open leads count. Each one enters the general totals before its date is looked at, so those
 * without a date are missing only from the months.
 */
export function previsaoDeFechamento(
  leads: readonly Oportunidade[],
  cfg: ConfigComercial | null | undefined,
): PrevisaoDeFechamento {
  const previsao = { totalCentavos: 0, ponderadoCentavos: 0, semDataCentavos: 0 }
  const meses = new Map<Mes, MesDaPrevisao>()
  for (const lead of leads.filter(estaAberto)) {
    const valor = valorDe(lead)
    // Rounded per lead and not at the end, so the months add up to the same weighted total. A
    // value of 105 at 10 % becomes 11.
    const ponderado = Math.round((valor * probabilidadeDoLead(lead, cfg)) / 100)
    previsao.totalCentavos += valor
    previsao.ponderadoCentavos += ponderado
    if (!lead.previsaoFechamento) {
      previsao.semDataCentavos += valor
      continue
    }
    // "2027-04-20" becomes "2027-04".
    const mes = lead.previsaoFechamento.slice(0, 7)
    const doMes = meses.get(mes) ?? { mes, quantidade: 0, totalCentavos: 0, ponderadoCentavos: 0 }
    doMes.quantidade++
    doMes.totalCentavos += valor
    doMes.ponderadoCentavos += ponderado
    meses.set(mes, doMes)
  }
  // Year and month written this way sort as text in calendar order, and two entries never share a
  // month. Months without leads do not appear.
  return { ...previsao, porMes: [...meses.values()].sort((a, b) => (a.mes < b.mes ? -1 : 1)) }
}

export interface PassagemDoFunil {
  etapa: EtapaDoFunil
  chegaram: number
  /**
   * Those that reached the stage and were also recorded in a later one, even if they have gone
   * back since.
   */
  avancaram: number
  pct: number | null
}

// "Perdeu" vem por último na lista das etapas, mas quem se perde não avançou.
const ETAPAS_DA_CONVERSAO = ETAPAS_DO_FUNIL.filter(etapa => etapa !== 'Perdeu')

/** Quantos chegaram a cada etapa, e quantos deles foram além. */
export function funilDeConversao(leads: readonly Oportunidade[]): PassagemDoFunil[] {
  const caminhos = leads.map(({ etapa, eventos = [] }) => {
    // The current stage is added because a lead may have no events at all.
    const etapas = new Set([...eventos.map(evento => evento.etapa), etapa])
    // The furthest stage ever reached, not the current one. It is -1 for a lead known only as
    // lost, which then counts nowhere.
    return { etapas, maisAlta: ETAPAS_DA_CONVERSAO.findLastIndex(conhecida => etapas.has(conhecida)) }
  })
  return ETAPAS_DA_CONVERSAO.map((etapa, i) => {
    // Only recorded stages count: a lead that went straight from "Lead" to "Ganhou" advanced from
    // the first but never reached "Visita".
    const passaram = caminhos.filter(({ etapas }) => etapas.has(etapa))
    const avancaram = passaram.filter(({ maisAlta }) => maisAlta > i).length
    return { etapa, chegaram: passaram.length, avancaram, pct: parte(avancaram, passaram.length) }
  })
}

export interface ResultadoDoGrupo {
  grupo: string
  abertas: number
  ganhas: number
  perdidas: number
  ganhoCentavos: number
  conversaoPct: number | null
}

export const SEM_GRUPO = 'Não informado'

/**
 * Leads are grouped by the trimmed text of the field, so names that differ in case stay apart.
 */
export function resultadoPorGrupo(
  leads: readonly Oportunidade[],
  campo: 'origem' | 'segmento' | 'responsavel' | 'motivoPerda',
): ResultadoDoGrupo[] {
  const grupos = new Map<string, ResultadoDoGrupo>()
  for (const lead of leads) {
    const grupo = lead[campo]?.trim() || SEM_GRUPO
    const dele = grupos.get(grupo) ?? {
      grupo,
      abertas: 0,
      ganhas: 0,
      perdidas: 0,
      ganhoCentavos: 0,
      conversaoPct: null,
    }
    // Stored before counting, since the counters below change this same object.
    grupos.set(grupo, dele)
    if (lead.etapa === 'Ganhou') {
      dele.ganhas++
      dele.ganhoCentavos += valorDe(lead)
    } else if (lead.etapa === 'Perdeu') dele.perdidas++
    else dele.abertas++
    // Worked out again at each lead, so the last one leaves the final rate. Open leads are not
    // part of it: one won and one lost give 50 whatever else is open.
    dele.conversaoPct = parte(dele.ganhas, dele.ganhas + dele.perdidas)
  }
  // Most money won first, then most open leads, then the name, so that ties have a fixed order.
  return [...grupos.values()].sort(
    (a, b) => b.ganhoCentavos - a.ganhoCentavos || b.abertas - a.abertas || compararTexto(a.grupo, b.grupo),
  )
}

export interface ResumoDoFunil {
  porEtapa: { etapa: EtapaAberta; quantidade: number; valorCentavos: number }[]
  abertas: number
  ganhas: number
  perdidas: number
  conversaoPct: number | null
  ticketMedioCentavos: number | null
  cicloMedioDias: number | null
  motivosPerda: { motivo: string; quantidade: number }[]
  vencendoEm90Dias: Oportunidade[]
}

/**
 * Rounded to a whole number, of centavos or of days. An empty list gives null and avoids dividing
 * by zero.
 */
const media = (valores: readonly number[]) =>
  valores.length ? Math.round(valores.reduce((soma, valor) => soma + valor, 0) / valores.length) : null

function diasAteGanhar({ eventos = [] }: Oportunidade): number | null {
  // The last win counts for a lead that was reopened, while the time runs from its very first
  // event. This needs the events in chronological order.
  const ganhou = eventos.findLast(({ etapa }) => etapa === 'Ganhou')
  return diasEntre(diaNoFuso(eventos[0]?.em), diaNoFuso(ganhou?.em))
}

function contarMotivos(perdidas: readonly Oportunidade[]): ResumoDoFunil['motivosPerda'] {
  const motivos = new Map<string, number>()
  for (const { motivoPerda } of perdidas) {
    // An empty reason falls under the same label as a missing one.
    const motivo = motivoPerda || 'Sem motivo (legado)'
    motivos.set(motivo, (motivos.get(motivo) ?? 0) + 1)
  }
  // Reasons with the same count keep the order in which they first appeared.
  return Array.from(motivos, ([motivo, quantidade]) => ({ motivo, quantidade })).sort(
    (a, b) => b.quantidade - a.quantidade,
  )
}

/**
 * The average ticket leaves out won leads without a value, which would pull it down, and the
 * average cycle leaves out those whose dates give no interval. Both still count as won in the
 * conversion. The contracts about to end come soonest first.
 */
export function resumoDoFunil(leads: readonly Oportunidade[], hoje: Dia): ResumoDoFunil {
  const abertos = leads.filter(estaAberto)
  const ganhos = leads.filter(({ etapa }) => etapa === 'Ganhou')
  const perdidos = leads.filter(({ etapa }) => etapa === 'Perdeu')
  return {
    porEtapa: ETAPAS_ABERTAS.map(etapa => {
      // Each open stage gets its entry even with no leads, so the list has a fixed length and
      // order.
      const nela = abertos.filter(lead => lead.etapa === etapa)
      return { etapa, quantidade: nela.length, valorCentavos: nela.reduce((soma, lead) => soma + valorDe(lead), 0) }
    }),
    abertas: abertos.length,
    ganhas: ganhos.length,
    perdidas: perdidos.length,
    conversaoPct: parte(ganhos.length, ganhos.length + perdidos.length),
    ticketMedioCentavos: media(ganhos.map(valorDe).filter(valor => valor > 0)),
    cicloMedioDias: media(ganhos.map(diasAteGanhar).filter(dias => dias !== null)),
    motivosPerda: contarMotivos(perdidos),
    vencendoEm90Dias: abertos
      .filter(lead => naJanela(lead, hoje))
      .sort((a, b) => (a.vencimentoContratoAtual! < b.vencimentoContratoAtual! ? -1 : 1)),
  }
}
