/*
 * Turns the lines synchronised from a bank connection into the same statement shape that a file
 * produces. Vanished lines and balance lines are taken out first, then the rest is sorted, and the
 * period is read from its two ends. What was left out, or a balance the connection did not bring,
 * becomes a warning.
 */
import type { TransacaoSincronizada } from '../../conectar/tipos'
import type { ContaFinanceira } from '../../contas/tipos'
import { avisoDasLinhasDeSaldo, linhaDeSaldo, naOrdemDoExtrato, soATransacao } from '../casar/lerOfx'
import type { Extrato, TransacaoDoExtrato } from '../casar/tipos'

export function extratoDaConexao(
  sincronizadas: readonly (TransacaoDoExtrato & Pick<TransacaoSincronizada, 'sumiuEm'>)[],
  { saldo, ofxBankId, ofxAcctId }: Pick<ContaFinanceira, 'saldo' | 'ofxBankId' | 'ofxAcctId'>,
): Extrato {
  const aVista = sincronizadas.filter(({ sumiuEm }) => !sumiuEm)
  const sumiram = sincronizadas.length - aVista.length
  // Looked for only among the lines still present, so a vanished balance line counts once, as
  // vanished.
  const deSaldo = aVista.filter(({ memo }) => linhaDeSaldo(memo))
  // Must be sorted before the result is built, since de and ate come from the first and last
  // transaction.
  const transacoes = aVista
    .filter(({ memo }) => !linhaDeSaldo(memo))
    .map(soATransacao)
    .sort(naOrdemDoExtrato)
  // A typed balance did not come from the bank, so it must not pass as the statement's own.
  const doBanco = saldo?.origem === 'api' ? saldo : null
  // Conditions that do not hold leave undefined, 0 or false in the list; the typeof filter at the
  // end keeps only the texts.
  const avisos = [
    deSaldo[0] && avisoDasLinhasDeSaldo(deSaldo.length, deSaldo[0].memo.trim()),
    sumiram &&
      `${sumiram} lançamento(s) sumiram do extrato do banco — provável estorno de pendente. Ficam guardados, mas fora da conciliação.`,
    !doBanco &&
      'A conexão ainda não trouxe o saldo desta conta — o fluxo de caixa segue com o último número informado.',
  ]
  // With no transactions left, both ends of the period are null, though the balance may still be
  // present.
  return {
    transacoes,
    saldoCentavos: doBanco?.valorCentavos ?? null,
    saldoEm: doBanco?.em ?? null,
    ...(ofxBankId && { banco: ofxBankId }),
    ...(ofxAcctId && { conta: ofxAcctId }),
    de: transacoes[0]?.data ?? null,
    ate: transacoes.at(-1)?.data ?? null,
    avisos: avisos.filter(aviso => typeof aviso === 'string'),
  }
}
