/*
 * Estimates a client's revenue in a given month from the best source at hand. Invoices are
 * totalled by month once; the function returned then tries that month's invoices, the contracts in
 * force and the average of recent invoiced months, in that order, and reports which one it used.
 * With none of them it returns zero with origin 'nenhuma'.
 */
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { soma } from '@/data/empresa/somaDe'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import { valorReajustadoDoMes } from '@/faturamento/contratos/valorDoMes'
import { brutoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { contratoVigenteNaCompetencia } from '../margens/mesDoContrato'
import type { OrigemDaReceita } from './tipos'

export const MESES_DA_MEDIA = 3

export interface ReceitaDoCliente {
  centavos: number
  origem: OrigemDaReceita
}

interface DoCliente {
  clienteId: string
  faturas?: readonly Fatura[]
  contratos?: readonly Contrato[]
}

/** Soma as faturas uma vez só; a função devolvida diz a receita de qualquer mês. */
export function receitaDoCliente({ clienteId, faturas = [], contratos = [] }: DoCliente) {
  const porMes = new Map<Mes, number>()
  for (const fatura of faturas) {
    if (fatura.clienteId !== clienteId || !faturaEmitidaOuPaga(fatura)) continue
    const mes = competenciaDaFatura(fatura)
    porMes.set(mes, (porMes.get(mes) ?? 0) + brutoDaFatura(fatura))
  }
  return (mes: Mes): ReceitaDoCliente => {
    const faturado = porMes.get(mes) ?? 0
    if (faturado > 0) return { centavos: faturado, origem: 'faturas' }
    // The contract counts for whoever held it in that month, so a later transfer does not move
    // past revenue to the new client.
    const contratado = soma(
      contratos
        .filter(um => contratoNoMes(um, mes).clienteId === clienteId && contratoVigenteNaCompetencia(um, mes))
        .map(um => valorReajustadoDoMes(um, mes).valorCentavos),
    )
    if (contratado > 0) return { centavos: contratado, origem: 'contrato' }
    const antes = Array.from({ length: MESES_DA_MEDIA }, (_, i) => porMes.get(mesAnterior(mes, i + 1)) ?? 0)
    // Months without invoices leave the divisor too: 300,00, zero and 100,00 average 200,00, not
    // 133,33.
    const comReceita = antes.filter(centavos => centavos > 0)
    return comReceita.length
      ? { centavos: Math.round(soma(comReceita) / comReceita.length), origem: 'media' }
      : { centavos: 0, origem: 'nenhuma' }
  }
}
