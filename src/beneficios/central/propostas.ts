/*
 * Prepares the input of proporPedidos for one benefit and month, resolving the supplier once per
 * company found in the purchases.
 */
import type { Mes } from '@/data/calendario/dias'
import type { Beneficio } from '../compraDeBeneficio'
import type { BaseDoPedido } from '../pedidos/baseDoPedido'
import { proporPedidos } from '../pedidos/proposta'
import type { CompraDaPessoaNoMes, PropostaDoPedido } from '../pedidos/tipos'
import type { FornecedoraDe } from './fornecedoras'

export interface MesEmCompra {
  base: BaseDoPedido
  competencia: Mes
  fornecedoraDe: FornecedoraDe
}

export function proporNoMes(
  compras: readonly CompraDaPessoaNoMes[],
  beneficio: Beneficio,
  { base, competencia, fornecedoraDe }: MesEmCompra,
): PropostaDoPedido[] {
  // People without a company share the empty key.
  const empresas = [...new Set(compras.map(({ func }) => func.empresaId ?? ''))]
  const fornecedoraPorEmpresa = Object.fromEntries(empresas.map(id => [id, fornecedoraDe(beneficio, id)]))
  const { config } = base.noMes(competencia)
  // config follows the spread so that the month's parameters win over any config in base.
  return proporPedidos(compras, { ...base, config, competencia, beneficio, fornecedoraPorEmpresa })
}
