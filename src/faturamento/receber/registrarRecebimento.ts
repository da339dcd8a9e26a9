/*
 * Records receipts on an invoice and undoes them, returning patches and leaving the given invoice
 * unchanged. A receipt is appended to the existing list, and the balance, amount paid, dates and
 * status are worked out again from the whole list. When the money matches the withholding printed
 * on the note better than the one the law of the payment day gives, the note's withholding is
 * fixed first and the receipt then takes the ordinary path. Reversal clears what the receipts left
 * and keeps a trace of it among the reversals.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { faturaPaga, faturaPrevista } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import {
  liquidoDaFatura,
  principalDoRecebimento,
  principalRecebido,
  recebidoDaFatura,
  recebimentosDaFatura,
  saldoDaFatura,
} from '../fatura/dinheiroDaFatura'
import { comoLista, paraCentavos } from '../fatura/leitura'
import { statusAoDesfazerQuitacao, statusPeloSaldo } from '../fatura/situacaoDaFatura'
import { retencoesNaBaixa, saldoSePagoEm } from '../retencoes/retencoesNaBaixa'
import type { AtoComMotivo, Fatura, Recebimento, RetencoesDaFatura } from '../tipos'
import { descontoSemAsBaixas } from './descontoSemAsBaixas'
import { diaDaUltimaBaixa } from './diaDaUltimaBaixa'

export function validarDiaDoPagamento(dia: unknown, hoje: Dia): string | null {
  if (!ehDiaIso(dia)) return 'Informe a data do pagamento.'
  // Both days are ISO text, so comparing strings compares dates. Today itself is accepted.
  return dia > hoje ? 'A data do pagamento não pode estar no futuro.' : null
}

/**
 * The message is adapted by swapping words, so rewording validarDiaDoPagamento without "do
 * pagamento" would leave the payment text showing here.
 */
export const validarDiaDoRecebimento = (dia: unknown, hoje: Dia): string | null =>
  validarDiaDoPagamento(dia, hoje)?.replace('do pagamento', 'do recebimento') ?? null

/** A retenção a congelar, se a lei do dia do pagamento muda a da emissão. Só o primeiro recebimento congela. */
export function retencoesNoPagamentoDaFatura(fatura: Fatura, dia: string): RetencoesDaFatura | null {
  if (!fatura.retencoes || fatura.retencoesNoPagamento || recebimentosDaFatura(fatura).length) return null
  const { retencoes, mudou, motivo } = retencoesNaBaixa(fatura.retencoes, dia)
  if (!mudou || !motivo) return null
  // The day comes from the first item that carries its own; otherwise the given day is cut to ten
  // characters, which drops the time from a timestamp.
  const diaDoPagamento = retencoes.itens.find(item => item.diaDoFato)?.diaDoFato ?? dia.slice(0, 10)
  return { ...retencoes, diaDoPagamento, motivo }
}

export function registrarRecebimento(
  fatura: Fatura,
  recebimento: Recebimento,
): { patch: Partial<Fatura>; quitou: boolean; saldoDepois: number } {
  const { em, forma, contaBancariaId } = recebimento
  // This must look at the invoice before the new receipt joins the list: once the list has an
  // entry, the function returns null and nothing would be frozen.
  const congelada = retencoesNoPagamentoDaFatura(fatura, em)
  const novo = {
    ...recebimento,
    valorCentavos: paraCentavos(recebimento.valorCentavos),
    encargosCentavos: paraCentavos(recebimento.encargosCentavos),
  }
  const recebimentos = [...recebimentosDaFatura(fatura), novo]
  const comONovo = { recebimentos, ...(congelada && { retencoesNoPagamento: congelada }) }
  const depois = { ...fatura, ...comONovo }
  // Principal alone pays the debt. With 10000 due, a receipt of 10300 that includes 300 of charges
  // leaves 0. Paying more than is due also ends at 0, and so settles the invoice.
  const saldoDepois = Math.max(0, liquidoDaFatura(depois) - principalRecebido(depois))
  const quitou = saldoDepois === 0
  const encargos = recebimentos.reduce((soma, um) => soma + paraCentavos(um.encargosCentavos), 0)
  const ultimo = diaDaUltimaBaixa(recebimentos)
  // Conditional spreads leave a stored field alone when this receipt has nothing to say about it.
  // A partial receipt keeps the status and any earlier payment date, and still updates
  // ultimoRecebimentoEm.
  const patch: Partial<Fatura> = {
    ...comONovo,
    valorPagoCentavos: recebidoDaFatura(depois),
    dataPagamento: quitou ? ultimo : (fatura.dataPagamento ?? null),
    ultimoRecebimentoEm: ultimo,
    ...(encargos > 0 && { jurosCentavos: encargos }),
    ...(forma && { formaPagamento: forma }),
    ...(contaBancariaId && { contaBancariaId }),
    ...(quitou && { status: 'Paga' }),
    ...(quitou && faturaPrevista(fatura) && { quitadaComoPrevista: true }),
  }
  return { patch, quitou, saldoDepois }
}

/** O que entrou é o que se devia com a retenção das notas, e não pela lei do dia. Quem retém arredonda cada imposto por si. */
export function fecharamPelasNotas(
  saldos: readonly { pelaNota: number; noDia: number }[],
  principalCentavos: number,
): boolean {
  const [dasNotas, dasDoDia] = (['pelaNota', 'noDia'] as const).map(qual =>
    Math.abs(somaDe(saldos, um => um[qual]) - principalCentavos),
  ) as [number, number]
  // The tolerance is one cent per invoice, and the note must be strictly nearer than the day's
  // law. With balances of 95350 by the note and 93850 on the day, 95351 is 1 cent from the first
  // and 1501 from the second, so it matches. A tie does not match, which leaves the ordinary path.
  return dasNotas <= saldos.length && dasNotas < dasDoDia
}

/**
 * A client report takes precedence over any guess from the amount, so the comparison is skipped
 * when there is one.
 */
export const fechaPelaNota = (
  fatura: Fatura,
  recebimento: Pick<Recebimento, 'em' | 'valorCentavos' | 'encargosCentavos'>,
) =>
  !fatura.retencoesInformadas &&
  fecharamPelasNotas(
    [{ pelaNota: saldoDaFatura(fatura), noDia: saldoSePagoEm(fatura, recebimento.em) }],
    principalDoRecebimento(recebimento),
  )

/** O cliente reteve o que a nota dizia, e não o que manda a lei do dia: pagou na véspera, ou seguiu a nota. */
export function receberPelaNota(fatura: Fatura, recebimento: Recebimento): ReturnType<typeof registrarRecebimento> {
  const { retencoes } = fatura
  // If the payment day would freeze nothing, there is no conflict to settle and the ordinary
  // recording is enough.
  if (!retencoes || !retencoesNoPagamentoDaFatura(fatura, recebimento.em))
    return registrarRecebimento(fatura, recebimento)
  const motivo = 'O valor que entrou é o da retenção da nota.'
  const retencoesNoPagamento = { ...retencoes, diaDoPagamento: recebimento.em, motivo }
  // With retencoesNoPagamento already filled in, registrarRecebimento finds it frozen and does not
  // put the day's withholding in its place. For the same reason its patch omits the field, so it
  // is added on return.
  const { patch, ...saldo } = registrarRecebimento({ ...fatura, retencoesNoPagamento }, recebimento)
  return { ...saldo, patch: { ...patch, retencoesNoPagamento } }
}

/** Desfaz todos os recebimentos de uma vez. O campo que vem `undefined` sai da fatura. */
export function estornarRecebimentos(fatura: Fatura, ato: AtoComMotivo): Partial<Fatura> {
  // The reversal entry reads the invoice as it was, before the clearing, so the old amount and
  // date survive there. When no paid amount was stored, the invoice value is used.
  const patch: Partial<Fatura> = {
    ...descontoSemAsBaixas(fatura),
    // A prevista que o banco só pagou em parte nunca deixou de o ser.
    status: faturaPaga(fatura) ? statusAoDesfazerQuitacao(fatura) : fatura.status,
    dataPagamento: undefined,
    valorPagoCentavos: undefined,
    jurosCentavos: undefined,
    multaCentavos: undefined,
    formaPagamento: undefined,
    contaBancariaId: undefined,
    conciliacao: undefined,
    conciliacoesAnteriores: undefined,
    recebimentos: undefined,
    ultimoRecebimentoEm: undefined,
    retencoesNoPagamento: undefined,
    estornos: [
      ...comoLista(fatura.estornos),
      {
        ...ato,
        valorPagoCentavos: paraCentavos(fatura.valorPagoCentavos ?? fatura.valorCentavos),
        dataPagamento: fatura.dataPagamento ?? null,
      },
    ],
  }
  // The status is judged last, on the invoice with its receipts and discount already undone;
  // judged earlier, it would still see the money.
  return { ...patch, status: statusPeloSaldo({ ...fatura, ...patch }) }
}
