/*
 * Adds up expenses by category and invoices as revenue, month by month, and returns a function
 * that looks up the result. Splits are opened first, so each part counts in its own category. The
 * summing happens once, when the function is created; later calls just read the map.
 */
import type { Mes } from '@/data/calendario/dias'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Fatura } from '@/faturamento/tipos'
import { classificador, ehUsoDaProvisao } from '../plano/classificacao'
import type { CategoriaFinanceira } from '../plano/planoDeContas'
import { abrirRateios } from '../rateio'

export interface TitulosDoOrcamento {
  categorias?: readonly CategoriaFinanceira[]
  despesas: readonly Despesa[]
  faturas: readonly Fatura[]
}

export interface RealizadoDoMes {
  porCategoria: Map<string, { centavos: number; lancamentos: number }>
  /**
   * A count of lines, not an amount.
   */
  semCategoria: number
  receitaCentavos: number
}

/** Passa uma vez pelos títulos e responde por qualquer mês. O uso de uma provisão já pesou no mês em que ela se fez. */
export function realizadoPorMes({ categorias, despesas, faturas }: TitulosDoOrcamento): (mes: Mes) => RealizadoDoMes {
  const meses = new Map<Mes, RealizadoDoMes>()
  // Creates the month on first request, so a month without titles answers with zeros instead of
  // undefined. The object returned is the stored one: changing it would alter later answers.
  function doMes(mes: Mes) {
    if (!meses.has(mes)) meses.set(mes, { porCategoria: new Map(), semCategoria: 0, receitaCentavos: 0 })
    return meses.get(mes)!
  }
  const classificar = classificador(categorias)
  for (const linha of abrirRateios(despesas).despesas) {
    // Skipped before classification, so these lines do not inflate the uncategorised count either.
    if (linha.status === 'Cancelada' || ehUsoDaProvisao(linha)) continue
    const { mes, categoria, centavos } = classificar(linha)
    const realizado = doMes(mes)
    if (!categoria) {
      realizado.semCategoria++
      continue
    }
    // `lancamentos` counts lines after the split, so one expense with two parts in the same
    // category counts twice.
    const soma = realizado.porCategoria.get(categoria.id) ?? { centavos: 0, lancamentos: 0 }
    soma.centavos += centavos
    soma.lancamentos++
    realizado.porCategoria.set(categoria.id, soma)
  }
  // Invoices neither issued nor paid stay out, and the month is that of their competence.
  for (const fatura of faturas)
    if (faturaEmitidaOuPaga(fatura)) doMes(competenciaDaFatura(fatura)).receitaCentavos += brutoDaFatura(fatura)
  return doMes
}
