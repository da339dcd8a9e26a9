/*
 * Compares what the client would pay on the expected payment day with the invoice's current
 * balance, and returns a label and the gap in cents, or null when there is none.
 */
import type { Dia } from '@/data/calendario/dias'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { percentualEmTexto } from '@/data/texto/numeros'
import { saldoDaFatura } from '../../fatura/dinheiroDaFatura'
import { comoLista } from '../../fatura/leitura'
import { diaDePagamentoPrevisto } from '../../fatura/vencimento'
import { saldoSePagoEm, sePagaEm } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'

/** O que separa o líquido da nota do que o cliente vai pagar, quando a lei muda entre os dois dias. */
export function diferencaNoPagamento(fatura: Fatura, hoje: Dia) {
  const dia = diaDePagamentoPrevisto(fatura, hoje)
  // A 2,000.00 invoice that withheld 4.65% (93.00) but would withhold only 1% (20.00) when paid in
  // 2027 gives 7,300 cents.
  const centavos = faturaEmAberto(fatura) ? saldoSePagoEm(fatura, dia) - saldoDaFatura(fatura) : 0
  if (!centavos) return null
  const retido = comoLista(sePagaEm(fatura, dia).retencoes?.itens).find(({ id }) => id === 'pcc')
  const oQueRetem = retido?.soCsll ? 'só retém CSLL' : retido ? 'retém PIS/COFINS/CSLL' : 'não retém PIS/COFINS/CSLL'
  const pct = retido ? ` ${percentualEmTexto(retido.pct)}` : ''
  return { rotulo: `Pago em ${dia.slice(0, 4)}, o cliente ${oQueRetem}${pct}`, centavos }
}
