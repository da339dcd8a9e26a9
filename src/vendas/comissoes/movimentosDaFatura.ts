/*
 * Turns one invoice into dated movements of the commission base, positive for what it adds and
 * negative for what it takes back. The base chooses the path: 'faturado' counts the amount at
 * issue and reverses credit notes and cancellation, 'recebido' counts each receipt, and
 * 'assinatura' draws nothing from invoices. comRetencao decides whether the withheld amount
 * belongs to the base.
 */
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { brutoDaFatura, notasDeCreditoAtivas } from '@/faturamento/fatura/dinheiroDaFatura'
import {
  diaDeEmissaoDaFatura,
  diaDoCancelamentoDaFatura,
  recebimentosNoPeriodo,
} from '@/faturamento/fatura/faturaNoTempo'
import { paraCentavos } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import type { Fatura } from '@/faturamento/tipos'
import type { BaseDaComissao } from './tipos'

export interface Movimento {
  em: Dia
  /** Negativo no que o cliente deixou de dever. */
  baseCentavos: number
}

const retidoDa = (fatura: Fatura): number => paraCentavos(retencoesDaFatura(fatura)?.totalRetidoCentavos)

function faturado(fatura: Fatura, comRetencao: boolean): Movimento[] {
  const emissao = diaDeEmissaoDaFatura(fatura)
  const cancelada = faturaCancelada(fatura)
  // A que só foi prevista nunca teve número.
  if (!emissao || !(faturaEmitidaOuPaga(fatura) || (cancelada && fatura.numero))) return []
  const fim = cancelada ? diaDoCancelamentoDaFatura(fatura) || diaNoFuso(fatura.exclusao?.em) || emissao : ''
  // An invoice cancelled in its month of issue leaves no trace at all. One that still stands has
  // an empty fim, which never equals a month, so it goes on.
  if (fim.slice(0, 7) === emissao.slice(0, 7)) return []

  let resta = brutoDaFatura(fatura) - (comRetencao ? 0 : retidoDa(fatura))
  const movimentos: Movimento[] = [{ em: emissao, baseCentavos: resta }]
  function estornar(em: Dia, centavos: number) {
    // Reversals stop at what is left: on 1,000, notes of 700 and 500 take back 700 and 300, and a
    // later cancellation finds nothing more.
    const estornado = Math.min(resta, centavos)
    // No reversal comes before the issue. A note for 2026-11 starts as 2026-11-01 and moves to the
    // 20th if the invoice was issued then.
    if (estornado > 0) movimentos.push({ em: em > emissao ? em : emissao, baseCentavos: -estornado })
    resta -= estornado
  }
  for (const { competencia, em, valorCentavos } of notasDeCreditoAtivas(fatura))
    estornar(competencia ? `${competencia}-01` : diaNoFuso(em), paraCentavos(valorCentavos))
  if (cancelada) estornar(fim, resta)
  return movimentos
}

/** O retido nunca entra em dinheiro: conta junto do que entrou, na mesma proporção. */
function recebido(fatura: Fatura, comRetencao: boolean): Movimento[] {
  const retido = comRetencao ? retidoDa(fatura) : 0
  const aReceber = brutoDaFatura(fatura) - retido
  // With 1,000 gross and 100 withheld, 900 is receivable; a receipt of 450 brings 50 of the
  // withheld amount along and counts as 500. The test on aReceber avoids dividing by zero.
  return recebimentosNoPeriodo(fatura).map(({ em, principalCentavos }) => ({
    em,
    baseCentavos: principalCentavos + (aReceber > 0 ? Math.round((retido * principalCentavos) / aReceber) : 0),
  }))
}

/** O que uma fatura pôs na base da comissão, e o que tirou dela, dia a dia. */
export const movimentosDaFatura = (fatura: Fatura, base: BaseDaComissao, comRetencao: boolean): Movimento[] =>
  base === 'assinatura' ? [] : base === 'faturado' ? faturado(fatura, comRetencao) : recebido(fatura, comRetencao)
