/*
 * Turns events and their presences into the figures of a management panel: totals, rankings, time
 * series, a funnel, an integrity index and written alerts. Most calculations pass through one
 * reader that drops cancelled nights, keeps those dated inside the period and attaches each
 * night's numbers; the integrity and hourly views read the presences directly. Whether a night is
 * over is decided in one place and separates realised figures from forecasts. Money stays in
 * integer centavos until it is formatted. Nothing is stored between calls, and the current day and
 * hour come in as an argument. The last function gathers the views for a single period.
 */
import type { Prestador } from '@/cadastro/prestador'
import { type Dia, diaDaSemana, somarDias, somarMeses } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { DIAS_CURTOS, MESES_CURTOS } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import {
  indexarPresencasPorEvento,
  type NumerosDoEvento,
  numerosDoEvento,
  type PresencasPorEvento,
} from '../noite/contasDaNoite'
import { dispensouAEquipe, fimPrevistoDoEvento, instanteDaHora } from '../noite/horasDaNoite'
import { situacaoDoPagamentoDaPresenca } from '../pagamentoDaPresenca'
import { foiPeloCpf, semOReconhecimento } from '../semOReconhecimento'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { type AgoraDoPainel, type PeriodoDoPainel, periodoDoMes } from './periodo'

/**
 * Callers may hand over the flat list or a map already grouped by event. The map spares repeated
 * grouping when several calculations run over the same data.
 */
export type Presencas = readonly PresencaDeEvento[] | PresencasPorEvento

const FOLGA_DO_FIM_MS = 3_600_000
/**
 * Upper bound on the rows of the daily series, so a very wide period can't build an endless table.
 */
const MAXIMO_DE_DIAS = 400

/**
 * A map passes through untouched, which lets serieMensal group once and reuse the result for each
 * month.
 */
const indexar = (presencas: Presencas): PresencasPorEvento =>
  presencas instanceof Map
    ? (presencas as PresencasPorEvento)
    : indexarPresencasPorEvento(presencas as readonly PresencaDeEvento[])

/**
 * Returns an unrounded percentage, and 0 when the total is zero or negative. A loss on a night
 * without revenue therefore shows 0% margin instead of -Infinity.
 */
const pctDe = (parte: number, todo: number): number => (todo > 0 ? (parte / todo) * 100 : 0)

/**
 * Dates are ISO strings, so comparing them as text follows the calendar, and both ends are
 * included. A period lacking either end selects nothing rather than everything.
 */
const eventosNoPeriodo = (eventos: readonly Evento[], { de, ate }: PeriodoDoPainel): Evento[] =>
  de && ate ? eventos.filter(({ status, data }) => status !== 'Cancelado' && data >= de && data <= ate) : []

/** Encerrada, ou uma hora depois do fim; sem fim que se saiba, do segundo dia em diante. */
export function jaAconteceu(evento: Evento, { hojeISO, agoraHHMM }: AgoraDoPainel): boolean {
  // An explicit closing wins over the clock, even before the planned end. Cancellation isn't
  // examined here: the callers in this module receive events that eventosNoPeriodo has already
  // filtered.
  if (evento.encerradoEm || evento.status === 'Encerrado') return true
  const fim = fimPrevistoDoEvento(evento)
  const agora = instanteDaHora(hojeISO, agoraHHMM)
  // Without a known end, an event dated the 14th is still open on the 15th and counts as over on
  // the 16th, which leaves room for nights that cross midnight. If the current time can't be
  // resolved, the night stays open.
  return fim === null ? evento.data < somarDias(hojeISO, -1) : agora !== null && agora >= fim + FOLGA_DO_FIM_MS
}

/**
 * Keeps an event next to the numbers computed from it, so later steps don't have to look its
 * presences up again.
 */
interface Noite {
  evento: Evento
  n: NumerosDoEvento
}

/**
 * The common entrance for nights: the period filter runs first, so numbers are computed just for
 * events that will be used.
 */
function lerNoites(eventos: readonly Evento[], presencas: Presencas, periodo: PeriodoDoPainel): Noite[] {
  const porEvento = indexar(presencas)
  return eventosNoPeriodo(eventos, periodo).map(evento => ({ evento, n: numerosDoEvento(evento, porEvento) }))
}

/**
 * Both the starting values and the source of the summary's type, so a new field is declared once,
 * here. Percentages and counts sit beside centavos; the flat shape is what makes a shallow copy
 * enough.
 */
const ZERADO = {
  eventos: 0,
  diarias: 0,
  pessoasUnicas: 0,
  receita: 0,
  custoDiarias: 0,
  custoRefeicao: 0,
  custoComissao: 0,
  custoMateriais: 0,
  custo: 0,
  margem: 0,
  margemPct: 0,
  margemPorDiaria: 0,
  ticketMedioEvento: 0,
  escalados: 0,
  faltas: 0,
  taxaComparecimento: 0,
  substituicoes: 0,
  foraDaEscala: 0,
  semCheckout: 0,
  vagasOfertadas: 0,
  vagasPreenchidas: 0,
  vagasVazias: 0,
  receitaPerdida: 0,
  aPagar: 0,
  pago: 0,
  retido: 0,
  eventosRealizados: 0,
  eventosPrevistos: 0,
  vagasPrevistas: 0,
  escaladosPrevistos: 0,
  receitaPrevista: 0,
  custoPessoalPrevisto: 0,
  custoPrevisto: 0,
  lucroPrevisto: 0,
  margemPrevistaPct: 0,
  noitesSemPreco: 0,
  custoSemPreco: 0,
}

export type ResumoDosEventos = typeof ZERADO

/**
 * Treats a night that isn't over as if each contracted place will be filled. Three places charged
 * at 25_000 forecast 75_000, whether or not anybody is scheduled yet.
 */
function somarPrevista(r: ResumoDosEventos, { evento, n }: Noite): void {
  r.eventosPrevistos++
  r.escaladosPrevistos += n.escalados
  // Materials go in custoPrevisto and staff in custoPessoalPrevisto. The forecast profit subtracts
  // both, so adding staff here as well would count it twice.
  r.custoPrevisto += n.materiais
  r.vagasPrevistas += n.vagas.ofertadas
  // The defaults turn a missing price into zero, so an unpriced place still counts as offered
  // without making the sum NaN.
  for (const { quantidade, cobradoCentavos = 0, ...vaga } of evento.vagas ?? []) {
    const { diariaCentavos = 0, refeicaoCentavos = 0, comissaoCentavos = 0 } = vaga
    r.receitaPrevista += quantidade * cobradoCentavos
    r.custoPessoalPrevisto += quantidade * (diariaCentavos + refeicaoCentavos + comissaoCentavos)
  }
}

/**
 * Adds what can be known only after the night is over, since an empty place or a missing person
 * may still be filled before then.
 */
function somarRealizada(r: ResumoDosEventos, { n }: Noite): void {
  r.eventosRealizados++
  r.custoMateriais += n.materiais
  // The expected people, not the whole list, form the base for attendance: with three confirmed
  // and two refusals, this adds 3.
  r.escalados += n.esperados
  r.faltas += n.faltantes.length
  r.substituicoes += n.substituidos.length
  r.vagasOfertadas += n.vagas.ofertadas
  r.vagasPreenchidas += n.vagas.preenchidas
  r.vagasVazias += n.vagas.vazias
  r.receitaPerdida += n.vagas.receitaPerdida
  // Flags nights where people worked at a cost but nothing was charged, so their cost can be told
  // apart from a real loss. Materials aren't part of this amount.
  if (n.ps.length && n.receita === 0 && n.custo > 0) {
    r.noitesSemPreco++
    r.custoSemPreco += n.custo
  }
}

/** Quem está na casa agora já conta como receita e custo; faltas, vagas e materiais, só das noites que acabaram. */
export function resumoDosEventos(
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
  agora: AgoraDoPainel,
): ResumoDosEventos {
  // The copy matters: adding straight into the shared constant would carry one summary's totals
  // into the next.
  const r = { ...ZERADO }
  const pessoas = new Set<string>()
  for (const noite of lerNoites(eventos, presencas, periodo)) {
    const { n } = noite
    r.eventos++
    r.diarias += n.ps.length
    r.receita += n.receita
    r.custoDiarias += n.custoDiarias
    r.custoRefeicao += n.custoRefeicao
    r.custoComissao += n.custoComissao
    r.foraDaEscala += n.foraDaEscala.length
    r.semCheckout += n.semSaida
    // Each night goes to exactly one side, so eventosRealizados and eventosPrevistos add up to
    // eventos.
    if (jaAconteceu(noite.evento, agora)) somarRealizada(r, noite)
    else somarPrevista(r, noite)
    for (const presenca of n.ps) {
      pessoas.add(presenca.prestadorId)
      const situacao = situacaoDoPagamentoDaPresenca(presenca)
      // A situation other than paid or held falls into aPagar, so the three totals together cover
      // the daily pay of all presences read.
      r[situacao === 'pago' || situacao === 'retido' ? situacao : 'aPagar'] += presenca.diariaCentavos ?? 0
    }
  }
  // The set counts a person once however many nights they worked, while diarias counts each
  // presence.
  r.pessoasUnicas = pessoas.size
  // Derived values wait until the loop has ended. Materials come from finished nights alone, so an
  // upcoming night's purchases show up in the forecast and not in this cost.
  r.custo = r.custoDiarias + r.custoRefeicao + r.custoComissao + r.custoMateriais
  r.margem = r.receita - r.custo
  r.margemPct = pctDe(r.margem, r.receita)
  r.margemPorDiaria = r.diarias ? Math.round(r.margem / r.diarias) : 0
  r.lucroPrevisto = r.receitaPrevista - r.custoPessoalPrevisto - r.custoPrevisto
  r.margemPrevistaPct = pctDe(r.lucroPrevisto, r.receitaPrevista)
  r.ticketMedioEvento = r.eventosRealizados ? Math.round(r.receita / r.eventosRealizados) : 0
  // Three expected with two absences gives 33.3. When nobody was expected but people worked, there
  // was nothing to miss and the rate is 100; with no presences either, it is 0.
  r.taxaComparecimento = r.escalados
    ? Math.min(100, ((r.escalados - r.faltas) / r.escalados) * 100)
    : r.diarias
      ? 100
      : 0
  return r
}

export interface LinhaDoRanking {
  /**
   * Rows are grouped by this key and not by the displayed name, so two houses sharing a name stay
   * apart when their ids differ.
   */
  chave: string
  nome: string
  eventos: number
  diarias: number
  receita: number
  custo: number
  margem: number
  margemPct: number
}

/**
 * One contribution to a row. The event count and the percentage are left out because ranking
 * derives them while grouping.
 */
type Parcela = Omit<LinhaDoRanking, 'eventos' | 'margemPct'>

/**
 * Sums contributions by key and orders rows from highest to lowest margin. alertasDoPeriodo relies
 * on that order to find the best and worst houses.
 */
function ranking(parcelas: readonly Parcela[]): LinhaDoRanking[] {
  const linhas = new Map<string, LinhaDoRanking>()
  for (const { chave, nome, diarias, receita, custo, margem } of parcelas) {
    // The first contribution with a given key fixes the displayed name; later ones add numbers
    // only.
    const linha = linhas.get(chave) ?? {
      chave,
      nome,
      eventos: 0,
      diarias: 0,
      receita: 0,
      custo: 0,
      margem: 0,
      margemPct: 0,
    }
    // Counts contributions, which works as an event count because callers send at most one per key
    // for each night.
    linha.eventos++
    linha.diarias += diarias
    linha.receita += receita
    linha.custo += custo
    linha.margem += margem
    linhas.set(chave, linha)
  }
  // The percentage is computed after the sums, so large nights weigh more. Margins of 10 on 100
  // and 90 on 300 give 25%, not the 20% average of the two rates.
  return [...linhas.values()]
    .map(linha => ({ ...linha, margemPct: pctDe(linha.margem, linha.receita) }))
    .sort((a, b) => b.margem - a.margem)
}

/**
 * Nights without a house id group by name, and those with neither share one row. There is no check
 * on whether a night is over, so an upcoming one already counts as an event.
 */
export const rankingPorCasa = (
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
): LinhaDoRanking[] =>
  ranking(
    lerNoites(eventos, presencas, periodo).map(({ evento, n }) => ({
      chave: evento.localId || evento.localNome || 'sem-local',
      nome: evento.localNome || 'Sem local',
      diarias: n.ps.length,
      receita: n.receita,
      custo: n.custo + n.materiais,
      margem: n.margem,
    })),
  )

/**
 * A night contributes one row for each function worked. No materials are added here, so these
 * costs need not match the totals by house.
 */
const rankingPorFuncao = (
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
): LinhaDoRanking[] =>
  ranking(
    lerNoites(eventos, presencas, periodo).flatMap(({ n }) =>
      Object.entries(n.porFuncao).map(([funcao, { qtd, fat, custo }]) => ({
        chave: funcao,
        nome: funcao,
        diarias: qtd,
        receita: fat,
        custo,
        margem: fat - custo,
      })),
    ),
  )

export interface MesDaSerie {
  mes: string
  rotulo: string
  eventos: number
  diarias: number
  receita: number
  custo: number
  margem: number
}

/**
 * Produces the months oldest first, ending at the requested one, each with a full summary of its
 * own. A month without events still gets a row of zeros.
 */
export function serieMensal(
  eventos: readonly Evento[],
  presencas: Presencas,
  mes: string,
  agora: AgoraDoPainel,
  meses = 6,
): MesDaSerie[] {
  // Grouped once before the loop; otherwise each month would regroup the same presences.
  const porEvento = indexar(presencas)
  return Array.from({ length: meses }, (_, i): MesDaSerie => {
    // With three months the offsets are -2, -1 and 0. Starting from day 01 keeps month arithmetic
    // clear of days that shorter months lack, and the slice accepts a full date as well as a
    // month.
    const qual = somarMeses(`${mes.slice(0, 7)}-01`, i - meses + 1).slice(0, 7)
    const r = resumoDosEventos(eventos, porEvento, periodoDoMes(qual), agora)
    return {
      mes: qual,
      rotulo: `${MESES_CURTOS[Number(qual.slice(5)) - 1]}/${qual.slice(2, 4)}`,
      eventos: r.eventos,
      diarias: r.diarias,
      receita: r.receita,
      custo: r.custo,
      margem: r.margem,
    }
  })
}

const comMovimento = ({ eventos, receita }: MesDaSerie): boolean => eventos > 0 || receita > 0

/**
 * Removes only the empty months at the start. A gap between active months stays, so the time axis
 * remains continuous, and a series without movement becomes an empty list.
 */
export function cortarMesesVazios(meses: readonly MesDaSerie[]): MesDaSerie[] {
  const primeiro = meses.findIndex(comMovimento)
  return primeiro < 0 ? [] : meses.slice(primeiro)
}

/**
 * Sets a maximum of decimals and no minimum, so 2.5 prints as 2,5 without a trailing zero.
 */
const decimal = (valor: number, casas: number) => valor.toLocaleString('pt-BR', { maximumFractionDigits: casas })

/** "R$ 12,3 mil": cabe num gráfico. */
export function dinheiroCurto(centavos: number): string {
  // The band is chosen from the absolute value, so a loss shortens the same way as a gain and the
  // sign goes before the currency.
  const valor = Math.abs(centavos) / 100
  const sinal = centavos < 0 ? '-' : ''
  if (valor >= 1_000_000) return `${sinal}R$ ${decimal(valor / 1_000_000, 2)} mi`
  // From ten thousand up the suffix is "mil"; between one and ten thousand it is "k". The band is
  // picked before rounding, so 999.999,99 reads as 1.000 mil.
  if (valor >= 10_000) return `${sinal}R$ ${decimal(valor / 1000, 1)} mil`
  return valor >= 1000 ? `${sinal}R$ ${decimal(valor / 1000, 1)}k` : `${sinal}R$ ${decimal(valor, 0)}`
}

/**
 * Dividing by the absolute value keeps the direction right when the earlier figure is negative:
 * from -100 to 100 gives +200. A zero base has no percentage and returns null, which callers must
 * handle.
 */
export const variacaoPct = (atual: number, anterior: number): number | null =>
  Number.isFinite(anterior) && anterior !== 0 ? ((atual - anterior) / Math.abs(anterior)) * 100 : null

export function leituraDosMeses(meses: readonly MesDaSerie[]): string | null {
  // Months without events are dropped, so the two months compared below may not be neighbours in
  // the calendar.
  const comEventos = meses.filter(({ eventos }) => eventos > 0)
  if (!comEventos.length) return null
  // On a tie the earlier month wins, because a later one replaces it only with strictly higher
  // revenue.
  const melhor = comEventos.reduce((a, b) => (b.receita > a.receita ? b : a))
  const frase = `Melhor mês: ${melhor.rotulo.toUpperCase()}, ${dinheiroCurto(melhor.receita)} em ${melhor.eventos} evento(s).`
  if (comEventos.length < 3) return `${frase} Ainda é pouco histórico para comparar meses.`
  // O último mês ainda pode estar pela metade.
  const [antes, depois] = comEventos.slice(-3) as [MesDaSerie, MesDaSerie]
  // Growth from zero has no meaningful percentage. This exit is also what allows the non-null
  // assertion on the next line.
  if (antes.receita <= 0) return frase
  const mudou = variacaoPct(depois.receita, antes.receita)!
  return `${frase} De ${antes.rotulo.toUpperCase()} para ${depois.rotulo.toUpperCase()}, o faturamento ${mudou >= 0 ? 'subiu' : 'caiu'} ${Math.abs(Math.round(mudou))}%.`
}

export interface AlertaDoPeriodo {
  tom: 'bom' | 'ruim' | 'atencao'
  titulo: string
  detalhe: string
}

/**
 * Builds each alert from a condition that yields either the alert or a falsy value, then removes
 * the falsy ones. The order of the pushes is the order returned, and a period without events
 * produces none.
 */
export function alertasDoPeriodo(
  r: ResumoDosEventos,
  anterior: ResumoDosEventos,
  casas: readonly LinhaDoRanking[],
  funcoes: readonly LinhaDoRanking[],
): AlertaDoPeriodo[] {
  if (!r.eventos) return []
  const dinheiro = formatarCentavos
  const alertas: (AlertaDoPeriodo | false | undefined)[] = []
  // Null when the previous margin was zero, which suppresses the comparison. Moves under 5% are
  // ignored too.
  const mudou = variacaoPct(r.margem, anterior.margem)
  // Lost revenue turns serious above a fifth of the margin: 25_000 lost against a margin of 29_000
  // passes the 5_800 limit. With a negative margin that limit is negative, so a loss of revenue is
  // serious at once.
  alertas.push(
    mudou !== null &&
      Math.abs(mudou) >= 5 && {
        tom: mudou > 0 ? 'bom' : 'ruim',
        titulo: `Lucro ${mudou > 0 ? 'subiu' : 'caiu'} ${Math.abs(Math.round(mudou))}%`,
        detalhe: `${dinheiro(r.margem)} contra ${dinheiro(anterior.margem)} no período anterior.`,
      },
    r.receitaPerdida > 0 && {
      tom: r.receitaPerdida > r.margem * 0.2 ? 'ruim' : 'atencao',
      titulo: `${dinheiro(r.receitaPerdida)} deixaram de entrar`,
      detalhe: `${r.vagasVazias} vaga(s) contratada(s) ficaram sem ninguém. É receita que o contrato já permitia.`,
    },
    r.taxaComparecimento < 90 &&
      r.escalados > 0 && {
        tom: r.taxaComparecimento < 80 ? 'ruim' : 'atencao',
        titulo: `Comparecimento em ${Math.round(r.taxaComparecimento)}%`,
        detalhe: `${r.faltas} falta(s) em ${r.escalados} escalas. Cada falta vira correria de última hora ou vaga vazia.`,
      },
  )
  // Both searches depend on rows sorted by descending margin: the last negative one is the worst
  // house and the first positive one the best. Unsorted rows would name the wrong houses.
  const pior = casas.findLast(({ margem }) => margem < 0)
  const melhor = casas.find(({ margem }) => margem > 0)
  // At least three shifts are required, so one odd night doesn't condemn a function. The match is
  // the first in margin order, not the one with the lowest percentage.
  const apertada = funcoes.find(({ diarias, margemPct }) => diarias >= 3 && margemPct < 15)
  alertas.push(
    pior && {
      tom: 'ruim',
      titulo: `${pior.nome} deu prejuízo`,
      detalhe: `${dinheiro(pior.margem)} em ${pior.eventos} evento(s). Reveja a tabela de preços dessa casa.`,
    },
    melhor && {
      tom: 'bom',
      titulo: `${melhor.nome} é sua melhor casa`,
      detalhe: `${dinheiro(melhor.margem)} de lucro (${Math.round(melhor.margemPct)}% da receita) em ${melhor.eventos} evento(s).`,
    },
    apertada && {
      tom: 'atencao',
      titulo: `${apertada.nome} está com margem apertada`,
      detalhe: `Só ${Math.round(apertada.margemPct)}% sobram em ${apertada.diarias} diária(s). Diária alta demais ou tarifa baixa demais.`,
    },
    r.retido > 0 && {
      tom: 'atencao',
      titulo: `${dinheiro(r.retido)} retidos por falta de check-out`,
      detalhe: `${r.semCheckout} pessoa(s) sem saída registrada. O sistema segura o pagamento até alguém resolver.`,
    },
    r.foraDaEscala > 0 && {
      tom: 'atencao',
      titulo: `${r.foraDaEscala} presença(s) fora da escala`,
      detalhe: 'Gente que trabalhou sem estar escalada — confira antes de pagar.',
    },
  )
  return alertas.filter(alerta => !!alerta)
}

export interface DiaDaSerie {
  data: Dia
  rotulo: string
  diaSemana: string
  eventos: number
  diarias: number
  receita: number
  custo: number
  margem: number
}

/**
 * Creates a row for each day before reading any night, so quiet days appear as zeros and a chart
 * has no gaps.
 */
function serieDiaria(eventos: readonly Evento[], presencas: Presencas, periodo: PeriodoDoPainel): DiaDaSerie[] {
  const { de, ate } = periodo
  if (!de || !ate) return []
  const linhas = new Map<Dia, DiaDaSerie>()
  // The last day is included, and the size check ends the loop at the row limit even when the
  // period goes on.
  for (let data = de; data <= ate && linhas.size < MAXIMO_DE_DIAS; data = somarDias(data, 1))
    linhas.set(data, {
      data,
      rotulo: `${data.slice(8)}/${data.slice(5, 7)}`,
      diaSemana: DIAS_CURTOS[diaDaSemana(data)]!,
      eventos: 0,
      diarias: 0,
      receita: 0,
      custo: 0,
      margem: 0,
    })
  for (const { evento, n } of lerNoites(eventos, presencas, periodo)) {
    const linha = linhas.get(evento.data)
    // A night dated beyond the row limit has no row and is left out of the series.
    if (!linha) continue
    linha.eventos++
    linha.diarias += n.ps.length
    linha.receita += n.receita
    linha.custo += n.custo + n.materiais
    linha.margem += n.margem
  }
  return [...linhas.values()]
}

/**
 * Lists one row per night, most recent date first. Nights on the same date keep the order of the
 * input.
 */
const eventosDoPeriodo = (
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
  agora: AgoraDoPainel,
) =>
  lerNoites(eventos, presencas, periodo)
    .map(({ evento, n }) => {
      // Until the night is over, people who haven't arrived aren't absent, so the absence count
      // stays at zero.
      const aconteceu = jaAconteceu(evento, agora)
      return {
        evento,
        pessoas: n.ps.length,
        faltas: aconteceu ? n.faltantes.length : 0,
        jaAconteceu: aconteceu,
        receita: n.receita,
        custo: n.custo + n.materiais,
        margem: n.margem,
        margemPct: pctDe(n.margem, n.receita),
        semCheckout: n.semSaida,
      }
    })
    .sort((a, b) => (a.evento.data < b.evento.data ? 1 : a.evento.data > b.evento.data ? -1 : 0))

/**
 * Rows exist for the whole week from the start. The position in DIAS_CURTOS must match the number
 * diaDaSemana returns, since that number indexes the rows directly.
 */
function porDiaDaSemana(eventos: readonly Evento[], presencas: Presencas, periodo: PeriodoDoPainel) {
  const linhas = DIAS_CURTOS.map((dia, i) => ({
    dia: i,
    rotulo: dia.toUpperCase(),
    eventos: 0,
    diarias: 0,
    receita: 0,
    margem: 0,
    mediaPorEvento: 0,
  }))
  for (const { evento, n } of lerNoites(eventos, presencas, periodo)) {
    const linha = linhas[diaDaSemana(evento.data)]!
    linha.eventos++
    linha.diarias += n.ps.length
    linha.receita += n.receita
    linha.margem += n.margem
  }
  // The average is revenue per event, in whole centavos, and a weekday without events gets 0
  // instead of NaN.
  return linhas.map(linha => ({
    ...linha,
    mediaPorEvento: linha.eventos ? Math.round(linha.receita / linha.eventos) : 0,
  }))
}

export interface EtapaDoFunil {
  chave: string
  rotulo: string
  valor: number
  pctDoTopo: number
}

/** Quem o rosto reconheceu à entrada continua provado, ainda que a saída se tenha justificado. */
const foiPeloRosto = (presenca: PresencaDeEvento): boolean => [null, 'saida'].includes(semOReconhecimento(presenca))

/**
 * A justified exit closes a shift just as a recorded one does, and the funnel and the integrity
 * index share this rule.
 */
const fechou = ({ saidaEm, saidaJustificada }: PresencaDeEvento): boolean => !!saidaEm || !!saidaJustificada

export function funilDoPeriodo(
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
  agora: AgoraDoPainel,
): EtapaDoFunil[] {
  // Nights in progress are excluded, since their open shifts and unpaid people would look like
  // losses along the funnel.
  const noites = lerNoites(eventos, presencas, periodo).filter(({ evento }) => jaAconteceu(evento, agora))
  const ps = noites.flatMap(({ n }) => n.ps)
  const contratadas = noites.reduce((soma, { n }) => soma + n.vagas.ofertadas, 0)
  const escalados = noites.reduce((soma, { n }) => soma + n.escalados, 0)
  // The base falls back to the scheduled, then to the present, when no places were contracted. The
  // final 1 prevents division by zero when there is nothing at all.
  const topo = contratadas || escalados || ps.length || 1
  const etapas: [string, string, number][] = [
    ['contratadas', 'Vagas contratadas', contratadas],
    ['escalados', 'Escalados', escalados],
    ['presentes', ps.every(foiPeloRosto) ? 'Presentes (rosto na porta)' : 'Presentes', ps.length],
    ['fechadas', 'Jornada fechada', ps.filter(fechou).length],
    ['pagas', 'Diárias pagas', ps.filter(p => situacaoDoPagamentoDaPresenca(p) === 'pago').length],
  ]
  // The first step reads 100, or 0 when empty; the others are measured against the base. Later
  // steps can exceed 100 when more people work than places were contracted.
  return etapas.map(([chave, rotulo, valor], i) => ({
    chave,
    rotulo,
    valor,
    pctDoTopo: i ? Math.round((valor / topo) * 100) : valor ? 100 : 0,
  }))
}

export interface PilarDaIntegridade {
  chave: 'identidade' | 'jornada' | 'gps' | 'banco'
  rotulo: string
  /**
   * Null means there was nothing to measure, which is different from 0%, where cases existed and
   * none passed.
   */
  pct: number | null
  detalhe: string
}

/** Quanto de cada presença está provado. */
export function indiceDeIntegridade(eventos: readonly Evento[], presencas: Presencas, periodo: PeriodoDoPainel) {
  // Takes no clock, so presences on a night still running count too, and their open shifts lower
  // the shift pillar.
  const porEvento = indexar(presencas)
  const ps = eventosNoPeriodo(eventos, periodo).flatMap(({ id }) => porEvento.get(id) ?? [])
  // The test may return any value and is judged by truthiness, so an optional flag or a location
  // object can be passed directly.
  const quantas = (teste: (presenca: PresencaDeEvento) => unknown) => ps.filter(p => !!teste(p)).length
  const porCpf = quantas(foiPeloCpf)
  const semFoto = quantas(p => semOReconhecimento(p) === 'cpfSemFoto')
  const pagas = ps.filter(p => situacaoDoPagamentoDaPresenca(p) === 'pago')
  const contas = {
    presencas: ps.length,
    pelaFace: quantas(foiPeloRosto),
    porCpf,
    suspeitas: quantas(p => p.fotoSuspeita),
    comGps: quantas(p => p.entradaGeo),
    jornadasFechadas: quantas(fechou),
    pagasComBanco: pagas.filter(p => p.pagamentoConfirmadoPeloBanco).length,
    pagasTotal: pagas.length,
  }
  const pct = (parte: number, todo: number) => (todo ? Math.round((parte / todo) * 100) : null)
  const lancadas = quantas(p => semOReconhecimento(p) === 'coordenacao')
  // CPF entries without a photo are a subset of the CPF total, so subtracting them leaves those
  // with one. Zero counts become falsy and drop out when the parts are joined.
  const comoEntraram = [
    `${contas.pelaFace} pelo rosto`,
    porCpf > semFoto && `${porCpf - semFoto} por CPF com foto`,
    semFoto && `${semFoto} por CPF sem foto`,
    lancadas && `${lancadas} lançada${lancadas > 1 ? 's' : ''} pela coordenação`,
    contas.suspeitas && `${contas.suspeitas} foto(s) reprovada(s)`,
  ]
  // The identity percentage falls only with suspect photos. Ten presences with two CPF entries,
  // one of them suspect, give 90, while the detail text explains how people entered.
  const pilares: PilarDaIntegridade[] = [
    {
      chave: 'identidade',
      rotulo: 'Identidade comprovada',
      pct: pct(contas.presencas - contas.suspeitas, contas.presencas),
      detalhe:
        contas.pelaFace < contas.presencas
          ? comoEntraram.filter(Boolean).join(' · ')
          : 'todas as presenças pelo reconhecimento facial',
    },
    {
      chave: 'jornada',
      rotulo: 'Jornada fechada',
      pct: pct(contas.jornadasFechadas, contas.presencas),
      detalhe: 'entrada E saída registradas (ou saída justificada)',
    },
    {
      chave: 'gps',
      rotulo: 'Localização registrada',
      pct: pct(contas.comGps, contas.presencas),
      detalhe: 'GPS gravado no momento do check-in',
    },
    {
      chave: 'banco',
      rotulo: 'Pagamento confirmado pelo banco',
      pct: pct(contas.pagasComBanco, contas.pagasTotal),
      detalhe: contas.pagasTotal
        ? `${contas.pagasComBanco} de ${contas.pagasTotal} paga(s) com baixa vinda do arquivo do banco`
        : 'nenhuma diária paga no período ainda',
    },
  ]
  // Null pillars disappear here, but a measured 0 stays and pulls the mean down. Pillars of 90,
  // 100, 90 and null average to 93.
  const medidos = pilares.flatMap(pilar => pilar.pct ?? [])
  const indice = medidos.length ? Math.round(medidos.reduce((a, b) => a + b, 0) / medidos.length) : null
  return { ...contas, pilares, indice }
}

const PRIMEIRA_HORA = 12

/** A noite no meio: do meio-dia ao meio-dia. */
function entradasPorHora(eventos: readonly Evento[], presencas: Presencas, periodo: PeriodoDoPainel) {
  const porEvento = indexar(presencas)
  // The position equals the hour, which lets the counter index directly. Rotating has to wait
  // until counting is done.
  const horas = Array.from({ length: 24 }, (_, hora) => ({ hora, rotulo: `${hora}h`, entradas: 0, saidas: 0 }))
  const contar = (instante: string | null | undefined, qual: 'entradas' | 'saidas') => {
    // Entries and exits are counted separately by their own hour, and a missing instant adds
    // nothing.
    const hora = instante && horaDoInstante(instante)
    if (hora) horas[Number(hora.slice(0, 2))]![qual]++
  }
  for (const { id } of eventosNoPeriodo(eventos, periodo))
    for (const { entradaEm, saidaEm } of porEvento.get(id) ?? []) {
      contar(entradaEm, 'entradas')
      contar(saidaEm, 'saidas')
    }
  // Moves noon to the front, so 23h is followed by 0h and a night's movement reads as one
  // continuous stretch.
  return [...horas.slice(PRIMEIRA_HORA), ...horas.slice(0, PRIMEIRA_HORA)]
}

export interface LinhaDoPrestador {
  prestadorId: string
  nome: string
  diarias: number
  ganho: number
  escalado: number
  faltas: number
  confiabilidade: number
  cobriuFalta: number
}

/**
 * Combines what people did, taken from presences, with what was expected of them, taken from the
 * schedule. Someone who worked unscheduled and someone scheduled who never came both get a row.
 */
export function rankingDePrestadores(
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
  agora: AgoraDoPainel,
  prestadores: readonly Pick<Prestador, 'id' | 'nome'>[] = [],
): LinhaDoPrestador[] {
  const fichas = mapaPorId(prestadores)
  const linhas = new Map<string, LinhaDoPrestador>()
  // Finds or creates a person's row. The registered name is preferred to the one written on the
  // night, and the first choice stays.
  const linhaDe = (prestadorId: string, nome: string | undefined) => {
    const linha = linhas.get(prestadorId) ?? {
      prestadorId,
      nome: fichas.get(prestadorId)?.nome || nome || 'Prestador',
      diarias: 0,
      ganho: 0,
      escalado: 0,
      faltas: 0,
      confiabilidade: 100,
      cobriuFalta: 0,
    }
    linhas.set(prestadorId, linha)
    return linha
  }
  for (const { evento, n } of lerNoites(eventos, presencas, periodo)) {
    if (!jaAconteceu(evento, agora)) continue
    // Rebuilt for each night and filled before the schedule is read, because the absence test
    // below depends on it being complete.
    const vieram = new Set<string>()
    for (const { prestadorId, prestadorNome, diariaCentavos = 0 } of n.ps) {
      const linha = linhaDe(prestadorId, prestadorNome)
      linha.diarias++
      linha.ganho += diariaCentavos
      vieram.add(prestadorId)
    }
    for (const escalado of evento.escalados ?? []) {
      const { prestadorId, nome, substituidoPorNome, substituiuPrestadorId, confirmacao } = escalado
      const linha = linhaDe(prestadorId, nome)
      // Counted before the exits below, so covering for someone is credited whatever happens with
      // the rest of this entry.
      if (substituiuPrestadorId) linha.cobriuFalta++
      // A refusal is neither attendance nor absence, unless a substitute was named; that case goes
      // on and is recorded as an absence.
      if (!substituidoPorNome && confirmacao === 'recusado') continue
      // When the team was dismissed, those who didn't come aren't blamed, while those who came
      // still get credit for the schedule.
      if (dispensouAEquipe(evento) && !vieram.has(prestadorId)) continue
      linha.escalado++
      // A substituted person counts as absent even if a presence exists, since somebody else took
      // the place.
      if (substituidoPorNome || !vieram.has(prestadorId)) linha.faltas++
    }
  }
  // One absence in four schedules gives 75. People never counted as scheduled get 100, having
  // missed nothing. More shifts rank first, and reliability settles ties.
  return [...linhas.values()]
    .map(linha => ({
      ...linha,
      confiabilidade: linha.escalado ? pctDe(linha.escalado - linha.faltas, linha.escalado) : 100,
    }))
    .sort((a, b) => b.diarias - a.diarias || b.confiabilidade - a.confiabilidade)
}

/** Tudo o que o painel diz de um período. */
export function painelDoPeriodo(
  eventos: readonly Evento[],
  presencas: Presencas,
  periodo: PeriodoDoPainel,
  agora: AgoraDoPainel,
  prestadores: readonly Pick<Prestador, 'id' | 'nome'>[],
) {
  // The fixed tuple lets the same three arguments be spread into each calculation, so the views
  // can't end up describing different periods.
  const dados = [eventos, presencas, periodo] as const
  // Computed apart because it feeds both the series and the best day. On equal revenue the
  // earliest day wins, and the fallback value keeps the reduction from throwing when the period
  // has no days.
  const dias = serieDiaria(...dados)
  return {
    resumo: resumoDosEventos(...dados, agora),
    casas: rankingPorCasa(...dados),
    funcoes: rankingPorFuncao(...dados),
    funil: funilDoPeriodo(...dados, agora),
    integridade: indiceDeIntegridade(...dados),
    semana: porDiaDaSemana(...dados),
    horas: entradasPorHora(...dados),
    noites: eventosDoPeriodo(...dados, agora),
    pessoas: rankingDePrestadores(...dados, agora, prestadores),
    dias,
    melhorDia: dias.reduce((a, b) => (b.receita > a.receita ? b : a), dias[0] ?? { data: '', receita: 0 }).data,
  }
}
