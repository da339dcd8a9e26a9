/*
 * Places an invoice in time: the month it counts in, the days it was issued, settled or cancelled,
 * and what was still owed at the end of a given day. That balance is rebuilt from the current
 * record, keeping what had happened by then. Days are compared as text, which works because they
 * are ISO dates, and an empty string stands for an unknown day.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturaCancelada, faturaEmAberto, faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { inteiroPositivo } from '@/data/texto/numeros'
import { sePagaEm } from '../retencoes/retencoesNaBaixa'
import type { Fatura } from '../tipos'
import {
  brutoDaFatura,
  liquidoDaFatura,
  notasDeCreditoAtivas,
  principalDoRecebimento,
  recebimentosDaFatura,
} from './dinheiroDaFatura'
import { normalizarCompetencia } from './leitura'
import { foiFaturada } from './situacaoDaFatura'
import { diaDePagamentoPrevisto } from './vencimento'

export const competenciaDaFatura = (fatura: Pick<Fatura, 'competencia' | 'dataEmissao' | 'dataVencimento'>): Mes =>
  normalizarCompetencia(fatura.competencia) ||
  normalizarCompetencia(fatura.dataEmissao) ||
  normalizarCompetencia(fatura.dataVencimento)

export function diaDeEmissaoDaFatura(fatura: Fatura): Dia {
  const mes = competenciaDaFatura(fatura)
  // The month is tested first, so without one the result stays empty instead of becoming '-01'.
  return diaNoFuso(fatura.dataEmissao) || (mes && `${mes}-01`)
}

export const diaDoCancelamentoDaFatura = (fatura: Fatura): Dia =>
  diaNoFuso(fatura.canceladaEm) || diaNoFuso(fatura.cancelamento?.em)

/** A quitação por nota de crédito não deixa `dataPagamento`: o dia é o da nota. */
export function diaDaQuitacao(fatura: Fatura): Dia {
  // Empty days sort first, so one is returned only if no act has a readable day.
  const ultimo = (atos: readonly { em: string }[]) =>
    atos
      .map(({ em }) => diaNoFuso(em))
      .sort()
      .at(-1) ?? ''
  const recebimentos = recebimentosDaFatura(fatura)
  if (!fatura.dataPagamento) return ultimo([...recebimentos, ...notasDeCreditoAtivas(fatura)])
  // Once dataPagamento exists, credit notes no longer affect the day; the field itself is the
  // fallback when no receipt has a readable day.
  return ultimo(recebimentos) || diaNoFuso(fatura.dataPagamento)
}

/** A prevista que se cancelou, ou que a medição substituiu, nunca foi dívida do cliente. */
export const foiEmitida = (fatura: Fatura): boolean =>
  !faturaPrevista(fatura) && !(faturaCancelada(fatura) && !fatura.dataEmissao)

/** O saldo como estava no fim daquele dia. O da que ainda está em aberto segue a retenção do dia em que então se espera o pagamento. */
export function saldoDaFaturaEm(fatura: Fatura | null | undefined, quando: string): number {
  const dia = diaNoFuso(quando)
  if (!dia || !fatura || !foiEmitida(fatura)) return 0
  const emissao = diaDeEmissaoDaFatura(fatura)
  if (!emissao || emissao > dia) return 0
  // An unknown day is '' and sorts before any date, so a cancellation or settlement without a day
  // counts as already in force.
  if (faturaCancelada(fatura) && diaDoCancelamentoDaFatura(fatura) <= dia) return 0
  if (faturaPaga(fatura) && diaDaQuitacao(fatura) <= dia) return 0
  // The net already has the active notes taken off, so those after the day are added back below. A
  // net of 950.00 with a 50.00 note on 20 March and 300.00 of principal received on the 15th gives
  // 950 + 50 - 300 = 700.00 for 15 March.
  let saldo = liquidoDaFatura(faturaEmAberto(fatura) ? sePagaEm(fatura, diaDePagamentoPrevisto(fatura, dia)) : fatura)
  for (const nota of notasDeCreditoAtivas(fatura))
    if (diaNoFuso(nota.em) > dia) saldo += inteiroPositivo(nota.valorCentavos)
  for (const recebimento of recebimentosDaFatura(fatura)) {
    const em = diaNoFuso(recebimento.em)
    if (em && em <= dia) saldo -= principalDoRecebimento(recebimento)
  }
  return Math.max(0, saldo)
}

export interface TotaisDoMes {
  brutoCentavos: number
  creditosCentavos: number
  liquidoDeCreditosCentavos: number
  faturas: number
}

/** A nota de crédito conta no mês dela, e não no da fatura: mês fechado não muda. */
export function totaisPorCompetencia(faturas: readonly Fatura[]): Map<Mes, TotaisDoMes> {
  const meses = new Map<Mes, TotaisDoMes>()
  function somar(mes: Mes, bruto: number, credito: number, quantas: number) {
    // An invoice with no readable month is left out, though its notes can still count in their
    // own.
    if (!mes) return
    const totais = meses.get(mes) ?? { brutoCentavos: 0, creditosCentavos: 0, liquidoDeCreditosCentavos: 0, faturas: 0 }
    totais.brutoCentavos += bruto
    totais.creditosCentavos += credito
    totais.liquidoDeCreditosCentavos += bruto - credito
    totais.faturas += quantas
    meses.set(mes, totais)
  }
  for (const fatura of faturas.filter(foiFaturada)) {
    const mes = competenciaDaFatura(fatura)
    somar(mes, brutoDaFatura(fatura), 0, 1)
    // Notes add zero to the invoice count, and one without a month takes the invoice's.
    for (const nota of notasDeCreditoAtivas(fatura))
      somar(normalizarCompetencia(nota.competencia || mes), 0, inteiroPositivo(nota.valorCentavos), 0)
  }
  return meses
}

/** As duas pontas contam; a vazia não limita. */
export function recebimentosNoPeriodo(fatura: Fatura | null | undefined, de?: string, ate?: string) {
  if (!fatura || faturaCancelada(fatura)) return []
  const inicio = diaNoFuso(de)
  const fim = diaNoFuso(ate)
  return recebimentosDaFatura(fatura).flatMap(recebimento => {
    const em = diaNoFuso(recebimento.em)
    // An empty start needs no test, as no day is smaller than ''; an empty end does, since every
    // day is greater.
    if (!em || em < inicio || (fim && em > fim)) return []
    const totalCentavos = inteiroPositivo(recebimento.valorCentavos)
    // Charges are taken as total less principal, so the two parts add up even when the recorded
    // charges exceed the payment.
    const principalCentavos = principalDoRecebimento(recebimento)
    return {
      em,
      totalCentavos,
      encargosCentavos: totalCentavos - principalCentavos,
      principalCentavos,
      forma: recebimento.forma || null,
      contaBancariaId: recebimento.contaBancariaId || null,
    }
  })
}
