/*
 * Suggests which payroll months a bank line may have paid, when the line is recognised as a
 * payroll payment. The open balances are gathered once, in the outer call, so the returned
 * function works on that snapshot. For each line it groups them by payroll month and keeps the
 * months whose total covers the amount.
 */
import type { Dia } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { type Despesa, mesDaFolha, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { saldoAPagar } from '../../saldoDaDespesa'
import { type ContasDaFolha, ehSalarioDaFolha, JANELA_DA_FOLHA, oQuePagaDaFolha, pagaSeEmPartes } from '../linhas/folha'
import type { LinhaPorExplicar } from './baixasDaLinha'
import { EM_VARIAS } from './contasJuntas'
import { distanciaEmDias } from './titulo'

/** A folha em aberto que o banco levou de uma vez não tem o valor de nenhuma das contas dela. */
export function procuradorDaFolhaPorPagar(despesas: readonly Despesa[]) {
  const abertas = despesas
    .filter(pagaSeEmPartes)
    .map(despesa => ({ despesa, saldo: saldoAPagar(despesa), vence: vencimentoDaDespesa(despesa) }))
    .filter(({ saldo, vence }) => saldo > 0 && vence)
  const perto = (dia: Dia, soSalarios: boolean, contas: ContasDaFolha | undefined) => {
    // A set of accounts that comes with the line decides alone: neither the date window nor the
    // salary restriction then applies.
    const servem = abertas.filter(({ despesa, vence }) =>
      contas
        ? contas.ids.has(despesa.id)
        : distanciaEmDias(vence!, dia) <= JANELA_DA_FOLHA && (!soSalarios || ehSalarioDaFolha(despesa)),
    )
    return [...agruparPor(servem, ({ despesa }) => mesDaFolha(despesa))].map(([mes, contas]) => {
      const soma = somaDe(contas, ({ saldo }) => saldo)
      const quantas = contas.length > 1 ? `${contas.length} contas que somam` : '1 conta de'
      const texto = `Pode ser da folha ${mesBr(mes)}, por pagar em ${quantas} ${formatarCentavos(soma)}: case a linha com ${contas.length > 1 ? 'elas' : 'ela'} em ${EM_VARIAS}.`
      return { soma, texto }
    })
  }
  const jaVistas = new Map<string, ReturnType<typeof perto>>()
  return (linha: LinhaPorExplicar): { texto: string }[] => {
    const quais = abertas.length && oQuePagaDaFolha(linha)
    if (!quais) return []
    const { data, contasDaFolha } = linha
    // The amount stays out of the key because the grouping does not depend on it; it is compared
    // after the lookup.
    const chave = [quais, data, contasDaFolha?.chave].join('/')
    if (!jaVistas.has(chave)) jaVistas.set(chave, perto(data, quais === 'salarios', contasDaFolha))
    // Money going out is negative, hence the flipped sign: for -500000, a month with 480000 open
    // is dropped and one with 520000 stays.
    return jaVistas.get(chave)!.flatMap(({ soma, texto }) => (soma >= -linha.valorCentavos ? { texto } : []))
  }
}
