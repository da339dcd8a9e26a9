/*
 * Registers and cancels credit notes on an invoice already loaded as a FaturaNaMesa. Both
 * operations check the closing locks first, then let the invoice module compute a patch or a
 * refusal, and hand the patch to gravarFatura last. A refusal is thrown before that point, so a
 * rejected request saves nothing here. Each operation returns the sentence that tells the result.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { faturaPrevista } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import {
  liquidoDaFatura,
  notasDeCreditoAtivas,
  principalRecebido,
  recebimentosDaFatura,
} from '../fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '../fatura/faturaNoTempo'
import { comoLista } from '../fatura/leitura'
import { cancelarNotaDeCredito, type DadosDaNotaDeCredito, lancarNotaDeCredito } from '../fatura/notaDeCredito'
import { diaDePagamentoPrevisto } from '../fatura/vencimento'
import { fechamentoQueVale, podeMexerNoFaturamento } from '../fechamento/travaFaturamento'
import { saldoNoDiaPrevisto, sePagaEm } from '../retencoes/retencoesNaBaixa'
import { type FaturaNaMesa, gravarFatura } from './faturaNaMesa'

export const dadosDaNota = z.object({
  valorCentavos: z.number().int(),
  motivo: z.string().max(60),
  descricao: z.string().trim().max(500),
  competencia: z.string().max(10),
})

export function lancarNota(mesa: FaturaNaMesa, dados: DadosDaNotaDeCredito, por: string): string {
  const { fatura, travas } = mesa
  recusarSe(podeMexerNoFaturamento({ ...travas, acao: 'nota-de-credito', competenciaDaNota: dados.competencia }).motivo)
  // One above the highest seq in the whole list, cancelled notes included: with 1 and 3 present
  // the new note gets 4. A missing or non-numeric seq counts as 0, and the leading 0 makes an
  // empty list give 1 instead of -Infinity.
  const seq = Math.max(0, ...comoLista(fatura.notasCredito).map(nota => Number(nota.seq) || 0)) + 1
  // Com a hora: só o que se abateu depois da nota fiscal do dia falta nela.
  const nota = { ...dados, id: novoId(), seq, em: agoraEmISO(), por }
  const feito = lancarNotaDeCredito({ fatura, nota, saldoAntesCentavos: saldoNoDiaPrevisto(fatura) })
  recusarSe(feito.recusa)
  // Abatida inteira ela passa a paga: o mês dela ganharia uma receita que ninguém cobrou, e o da nota perdia-a.
  const nuncaSeCobrou = faturaPrevista(fatura) && !recebimentosDaFatura(fatura).length
  // The patch is laid over the invoice so that the test sees the notes as they will be after this
  // one. A single active note from another month is enough.
  const noutroMes = notasDeCreditoAtivas({ ...fatura, ...feito.patch }).some(
    ({ competencia }) => competencia !== competenciaDaFatura(fatura),
  )
  if (feito.quitou && nuncaSeCobrou && noutroMes)
    throw recusa(
      'Esta fatura é PREVISTA e nunca se cobrou: não se abate inteira num mês que não é o dela. Cancele-a ou, se o mês dela já fechou, deixe-a como está.',
    )
  const noMesFechado = gravarFatura(mesa, feito.patch)
  const registrado = `Abatimento de ${formatarCentavos(nota.valorCentavos)} registrado`
  return feito.quitou
    ? `${registrado} — a fatura ficou quitada.${noMesFechado}`
    : `${registrado}. O cliente passa a dever ${formatarCentavos(feito.saldoDepois)}.`
}

export function cancelarNota(mesa: FaturaNaMesa, notaId: string, motivo: string): string {
  const { fatura, travas, ator } = mesa
  // Two limits apply below: the invoice's own month is held against `faturamento`, the note's
  // month against `ate`. The two months can differ, so passing one check says nothing about the
  // other.
  const { faturamento, ate } = fechamentoQueVale(travas.cfgDp, travas.cfgFat)
  if (competenciaFechada(competenciaDaFatura(fatura), faturamento))
    throw recusa(
      'A competência desta fatura está FECHADA no faturamento — a nota de crédito dela não se cancela mais. Se o abatimento foi indevido, lance uma nova cobrança na competência aberta.',
    )
  const notas = comoLista(fatura.notasCredito)
  if (competenciaFechada(notas.find(nota => nota.id === notaId)?.competencia, ate))
    throw recusa('A competência desta nota de crédito está FECHADA — ela não se cancela mais.')
  // A copy without the note serves to recalculate what would be owed on the planned payment day.
  // The invoice itself goes on unchanged to cancelarNotaDeCredito, which needs both views.
  const semANota = { ...fatura, notasCredito: notas.filter(nota => nota.id !== notaId) }
  const feito = cancelarNotaDeCredito({
    fatura,
    notaId,
    motivo,
    em: hoje(),
    por: ator.nome,
    devidoSemANotaCentavos: liquidoDaFatura(sePagaEm(semANota, diaDePagamentoPrevisto(fatura, hoje()))),
    principalRecebidoCentavos: principalRecebido(fatura),
  })
  recusarSe(feito.recusa)
  // The save happens while this text is being built, so the line has to stay after recusarSe.
  return `Nota de crédito cancelada — o valor voltou para o "a receber".${gravarFatura(mesa, feito.patch)}`
}
