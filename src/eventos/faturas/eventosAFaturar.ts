import type { Dia, Mes } from '@/data/calendario/dias'
import type { FaturaDeEvento } from '../tiposDaNoite'

/** Uma noite encerrada que ainda não está em nenhuma fatura. */
export interface EventoAFaturar {
  id: string
  data: Dia
  clienteId: string
  descricao: string
  valorCentavos: number
  comAceite: boolean
}

export interface EventosAFaturar {
  pendentes: EventoAFaturar[]
  faturadoPorMes: Record<Mes, number>
}

/**
 * Uma fatura cobra noites de vários meses: cada mês fica com a parte das suas, depois do desconto. As de um mês que já tinha fechado
 * contam no da fatura.
 */
export function faturadoPorMes(faturas: readonly FaturaDeEvento[]): Record<Mes, number> {
  const meses: Record<Mes, number> = {}
  for (const { status, itens, competencia, subtotalCentavos, totalCentavos } of faturas) {
    if (status === 'cancelada' || status === 'rascunho' || !subtotalCentavos) continue
    let resta = totalCentavos
    for (const [i, item] of itens.entries()) {
      const parte = i === itens.length - 1 ? resta : Math.round((item.totalCentavos * totalCentavos) / subtotalCentavos)
      resta -= parte
      const daNoite = item.data.slice(0, 7)
      const tinhaFechado = daNoite < competencia
      const mes = tinhaFechado ? competencia : daNoite
      meses[mes] = (meses[mes] ?? 0) + parte
    }
  }
  return meses
}
