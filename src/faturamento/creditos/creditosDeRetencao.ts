/*
 * Derives the withheld-tax credits of a list of invoices and places each one in time: forecast,
 * available, expired or offset. INSS is born on the client's payment deadline for the emission
 * month, or on the payment day when no deadline can be worked out; PCC and IRRF are born on
 * payment. From the birth day come the five-year term, the warning and the text shown to the user.
 * Nothing is stored here: the result depends on the invoices, the legal base and the day passed
 * in, and only the offset mark is read back from the invoice.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { ANTECIPACOES, type TipoDeAntecipacao, TRIBUTOS_RETIDOS } from '@/data/base/tributosRetidos'
import { valorBrutoDaChave } from '@/data/base/valorDaChave'
import { type Dia, diasEntre, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoMes } from '@/data/calendario/diasUteis'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaPaga } from '@/data/empresa/faturas'
import { faturaNoDiaPrevisto } from '../cobrar/recebimento'
import { recebimentosDaFatura } from '../fatura/dinheiroDaFatura'
import { inteiroNaoNegativo } from '../fatura/fatos'
import { comoLista } from '../fatura/leitura'
import { retencoesDaFatura } from '../fatura/retencoesDaFatura'
import { diaDaUltimaBaixa } from '../receber/diaDaUltimaBaixa'
import type { Fatura } from '../tipos'

export const ANOS_DA_PRESCRICAO = 5
export const MESES_DE_AVISO = 12
const DIAS_DO_MES = 30

export type EstadoDoCredito = 'previsto' | 'disponivel' | 'vencido' | 'compensado'

/** Sai das faturas a cada leitura; só a marca de compensado fica gravada. */
export interface CreditoDeRetencao {
  faturaId: string
  clienteId: string
  competencia?: Mes
  /** Sem ele, é o de INSS. */
  tipo?: TipoDeAntecipacao
  /**
   * The day the credit was born: for INSS this is usually the deadline, not the payment. It is
   * absent on forecasts, and on an offset credit whose invoice has no known payment day.
   */
  retidoEm?: Dia
  /** Do que ainda não existe: quando o tomador tem de recolher. */
  recolheAte?: Dia
  valorCentavos: number
  estado: EstadoDoCredito
  compensadoEm?: Dia
  /**
   * Zero is the last valid day and a negative number means expired. Forecast and offset credits do
   * not have it.
   */
  diasParaPrescrever?: number
  explicacao: string
}

type Situacao = Omit<CreditoDeRetencao, 'faturaId' | 'clienteId' | 'competencia' | 'tipo' | 'valorCentavos'>

/**
 * Situacao leaves out the fields set here, so the spread cannot replace the invoice's identity or
 * the amount.
 */
const creditoDe = ({ id, clienteId, competencia }: Fatura, valorCentavos: number, situacao: Situacao) => ({
  faturaId: id,
  clienteId,
  competencia,
  valorCentavos,
  ...situacao,
})

/**
 * Months count as 30 days, so the warning covers 360 days, not a full year. A missing count
 * becomes infinity and is not near expiry.
 */
const pertoDePrescrever = (dias = Number.POSITIVE_INFINITY) => dias <= MESES_DE_AVISO * DIAS_DO_MES

export const creditoVencendo = ({ estado, diasParaPrescrever }: CreditoDeRetencao): boolean =>
  estado === 'disponivel' && pertoDePrescrever(diasParaPrescrever)

/**
 * Returns 0 when there is no retention or no usable amount, which callers treat as no credit at
 * all.
 */
export const inssRetidoDaFatura = (fatura: Fatura): number =>
  inteiroNaoNegativo(retencoesDaFatura(fatura)?.creditoInssCentavos) ?? 0

/**
 * The mark may sit in either retention; an empty one in the first falls through to the second.
 */
export const diaDaCompensacao = ({ retencoes, retencoesInformadas }: Fatura): Dia | undefined =>
  retencoes?.creditoCompensadoEm || retencoesInformadas?.creditoCompensadoEm

/** O crédito da cancelada já não aparece em tela nenhuma: não há onde o desfazer. */
export const recusaPelaCompensacao = (fatura: Fatura): string | null =>
  diaDaCompensacao(fatura) && !faturaCancelada(fatura)
    ? 'O INSS retido desta fatura já foi compensado — desfaça a compensação (Créditos de retenção) antes.'
    : null

/** Até quando o tomador recolhe o INSS que reteve da nota emitida nesse dia. */
function vencimentoDoInssRetido(dataEmissao: unknown, baseLegal?: BaseParaCalculo): Dia | null {
  // The deadline day comes from the legal base. With 20, a note issued on 2026-03-15 is due on
  // 2026-04-20.
  const prazo = valorBrutoDaChave('retencao.inss.prazo_recolhimento', baseLegal) as { dia?: unknown } | null
  const dia = inteiroNaoNegativo(prazo?.dia)
  const emissao = diaNoFuso(dataEmissao)
  // Null means no deadline can be set: the day is missing, zero or above 31, or the emission
  // cannot be read. The caller then goes by the payment.
  return dia && dia <= 31 && emissao ? diaNoMes(proximaCompetencia(emissao.slice(0, 7)), dia) : null
}

function nascidoEm(retidoEm: Dia, hoje: Dia) {
  // Adds five years to the text of the date. A leap year plus five is not a leap year, so
  // 2024-02-29 becomes 2029-03-01 instead of a day that does not exist.
  const prescricao = `${Number(retidoEm.slice(0, 4)) + ANOS_DA_PRESCRICAO}${retidoEm.slice(4).replace('-02-29', '-03-01')}`
  // If the distance cannot be computed, the credit counts as being on its last day, still
  // available.
  const diasParaPrescrever = diasEntre(hoje, prescricao) ?? 0
  return { retidoEm, diasParaPrescrever, estado: diasParaPrescrever < 0 ? 'vencido' : 'disponivel' } as const
}

function inssNascido(retidoEm: Dia, hoje: Dia, textos: { vencido: string; disponivel: string }): Situacao {
  const prazo = nascidoEm(retidoEm, hoje)
  if (prazo.estado === 'vencido')
    return { ...prazo, explicacao: `Prescreveu — ${textos.vencido}, passou dos ${ANOS_DA_PRESCRICAO} anos.` }
  // Rounded down, so anything under 30 days reads as 0 months, including the last day.
  const conselho = pertoDePrescrever(prazo.diasParaPrescrever)
    ? `Prescreve em ${Math.floor(prazo.diasParaPrescrever / DIAS_DO_MES)} meses — compense antes.`
    : 'Disponível para compensar na DCTFWeb.'
  return { ...prazo, explicacao: `${textos.disponivel}. ${conselho}` }
}

/** A que uma nota de crédito acabou de quitar não o diz: o cliente reteve ao pagar o resto. */
const diaDoPagamento = (fatura: Fatura): Dia =>
  faturaPaga(fatura) ? diaNoFuso(fatura.dataPagamento) || diaNoFuso(diaDaUltimaBaixa(recebimentosDaFatura(fatura))) : ''

function inssPeloPagamento(fatura: Fatura, hoje: Dia): Situacao {
  const pagamento = diaDoPagamento(fatura)
  // diaDoPagamento gives an empty text for an unpaid invoice, and also for a paid one whose day
  // cannot be found; both stay as forecasts.
  if (!pagamento)
    return { estado: 'previsto', explicacao: 'A fatura ainda não foi paga — o tomador só retém no pagamento.' }
  const dia = diaBr(pagamento)
  return inssNascido(pagamento, hoje, { vencido: `retido em ${dia}`, disponivel: `Retido em ${dia}` })
}

/**
 * The order of the checks matters. The mark comes first, so an offset credit does not expire
 * later, and the payment is consulted for the birth day only when there is no deadline.
 */
function situacaoDoInss(fatura: Fatura, hoje: Dia, recolhimento: Dia | null): Situacao {
  const compensadoEm = diaDaCompensacao(fatura)
  if (compensadoEm) {
    const explicacao = `Compensado em ${diaBr(compensadoEm)}.`
    return { estado: 'compensado', retidoEm: diaDoPagamento(fatura) || undefined, compensadoEm, explicacao }
  }
  if (!recolhimento) return inssPeloPagamento(fatura, hoje)
  const emissao = diaBr(fatura.dataEmissao)
  const prazo = diaBr(recolhimento)
  // ISO dates compare correctly as text. On the deadline itself the test fails and the credit
  // already exists, paid or not.
  if (hoje < recolhimento)
    return {
      estado: 'previsto',
      recolheAte: recolhimento,
      explicacao: `A retenção é da nota emitida em ${emissao}: o tomador recolhe até ${prazo} — a partir daí o crédito existe, pago ou não (Lei 8.212, art. 31 e art. 33, §5º).`,
    }
  const presumido = faturaPaga(fatura) ? '' : '; a fatura ainda não foi paga, mas o desconto se presume feito'
  return inssNascido(recolhimento, hoje, {
    vencido: `recolhido pela nota em ${prazo}`,
    disponivel: `Retido na nota emitida em ${emissao} (recolhimento até ${prazo}${presumido})`,
  })
}

function situacaoDaAntecipacao(rotulo: string, pagamento: Dia, hoje: Dia): Situacao {
  if (!pagamento)
    return {
      estado: 'previsto',
      explicacao: `${rotulo} é retido no pagamento (Lei 10.833, art. 30; RIR, art. 716) — a fatura ainda não foi paga.`,
    }
  return {
    ...nascidoEm(pagamento, hoje),
    explicacao: `${rotulo} retido no pagamento de ${diaBr(pagamento)} — antecipação a abater do tributo do período (Lei 10.833, art. 36).`,
  }
}

function creditosPccIrrf(fatura: Fatura, hoje: Dia): CreditoDeRetencao[] {
  // The items come from the invoice as projected to today, while the payment day below is read
  // from the original invoice.
  const itens = comoLista(retencoesDaFatura(faturaNoDiaPrevisto(fatura, hoje))?.itens)
  return ANTECIPACOES.flatMap(tipo => {
    // Several items of the same tax add up to one credit; an unusable amount counts as zero, and a
    // total of zero yields no credit.
    const valor = itens.reduce((soma, um) => soma + ((um.id === tipo && inteiroNaoNegativo(um.valorCentavos)) || 0), 0)
    if (!valor) return []
    const situacao = situacaoDaAntecipacao(TRIBUTOS_RETIDOS[tipo].rotulo, diaDoPagamento(fatura), hoje)
    return { ...creditoDe(fatura, valor, situacao), tipo }
  })
}

function doMaisAntigo({ retidoEm: a }: CreditoDeRetencao, { retidoEm: b }: CreditoDeRetencao): number {
  // Credits without a birth day go last. Two of them compare as equal and keep the order in which
  // they were added.
  if (!a || !b) return Number(!a) - Number(!b)
  return Number(a > b) - Number(a < b)
}

export function creditosDeRetencao(
  faturas: readonly Fatura[],
  hoje: Dia,
  { incluirPccIrrf = false } = {},
  baseLegal?: BaseParaCalculo,
): CreditoDeRetencao[] {
  // Cinco anos são dezenas de milhares de faturas, emitidas em poucas centenas de dias.
  const recolhimentos = new Map<Dia | undefined, Dia | null>()
  function recolhimentoDe({ dataEmissao }: Fatura) {
    // Tests with has because null is a valid answer that must be remembered too. The cache lives
    // for one call, so it cannot mix results from different legal bases.
    if (!recolhimentos.has(dataEmissao)) recolhimentos.set(dataEmissao, vencimentoDoInssRetido(dataEmissao, baseLegal))
    // The mark only quiets the type checker: a stored null still comes out as null, and
    // situacaoDoInss checks for it.
    return recolhimentos.get(dataEmissao)!
  }
  const creditos: CreditoDeRetencao[] = []
  for (const fatura of faturas) {
    if (faturaCancelada(fatura)) continue
    // Added before the INSS, so that on equal dates the stable sort keeps PCC and IRRF ahead of it
    // within the same invoice.
    if (incluirPccIrrf) creditos.push(...creditosPccIrrf(fatura, hoje))
    const inss = inssRetidoDaFatura(fatura)
    if (inss) creditos.push(creditoDe(fatura, inss, situacaoDoInss(fatura, hoje, recolhimentoDe(fatura))))
  }
  return creditos.sort(doMaisAntigo)
}
