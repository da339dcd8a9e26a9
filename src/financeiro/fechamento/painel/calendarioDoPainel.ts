/*
 * Spreads the open balances of invoices and bills over the days of the current month, and turns
 * one such day into a sentence and a link. Every day first gets a zeroed entry, and two loops then
 * add to those same objects. Titles due outside the month, or with no due date, find no entry and
 * are left out.
 */
import { type Dia, diaDaSemana, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { DiaFinanceiro } from '@/data/ui/graficos/CalendarioFinanceiroDoMes'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { aindaSePaga } from '../../pagar/recusaDaBaixa'
import { saldoAPagar } from '../../saldoDaDespesa'

export type DiaDoPainel = DiaFinanceiro & { faturas: number; contas: number }

/** O que ainda está em aberto em cada dia do mês de hoje, pelo vencimento. */
export function calendarioDoPainel(faturas: readonly Fatura[], despesas: readonly Despesa[], hoje: Dia): DiaDoPainel[] {
  const mes = hoje.slice(0, 7)
  // The key type admits undefined so that a title without a due date can be looked up as it is and
  // simply miss.
  const dias = new Map<string | undefined, DiaDoPainel>()
  // Dates are ISO strings, so <= and < follow calendar order. dias.size is read before the
  // insertion, which numbers the days from 1.
  for (let data = `${mes}-01`; data <= ultimoDiaDoMes(mes); data = somarDias(data, 1))
    dias.set(data, {
      data,
      dia: dias.size + 1,
      diaDaSemana: diaDaSemana(data),
      hoje: data === hoje,
      vencido: data < hoje,
      aReceberCentavos: 0,
      aPagarCentavos: 0,
      faturas: 0,
      contas: 0,
    })
  for (const fatura of faturas) {
    const dia = dias.get(fatura.dataVencimento?.slice(0, 10))
    const saldo = saldoEmAbertoDaFatura(fatura)
    // A zero balance is skipped before the count, or the sentence would announce invoices that add
    // nothing to the amount.
    if (!dia || !saldo) continue
    dia.aReceberCentavos += saldo
    dia.faturas++
  }
  for (const despesa of despesas.filter(aindaSePaga)) {
    const dia = dias.get(vencimentoDaDespesa(despesa)?.slice(0, 10))
    if (!dia) continue
    dia.aPagarCentavos += saldoAPagar(despesa)
    dia.contas++
  }
  // A Map keeps insertion order, so day n sits at index n - 1; the calendar card relies on that.
  return [...dias.values()]
}

export function destinoDoDia({ data, vencido, aReceberCentavos, aPagarCentavos, faturas, contas }: DiaDoPainel) {
  if (!aReceberCentavos && !aPagarCentavos) return null
  // The larger side alone is named, even when the day has both: 500 against 500 opens faturas, 300
  // against 500 opens despesas.
  const [tela, quanto] =
    aReceberCentavos >= aPagarCentavos
      ? ['faturas', `${formatarCentavos(aReceberCentavos)} a receber em ${faturas} fatura(s)`]
      : ['despesas', `${formatarCentavos(aPagarCentavos)} a pagar em ${contas} conta(s)`]
  return {
    frase: `${diaBr(data)}: ${quanto} — procure o vencimento ${diaBr(data)}.`,
    endereco: `/app/${tela}?f=${vencido ? 'vencidas' : 'aberto'}`,
  }
}
