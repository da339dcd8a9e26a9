export interface ParametrosDoPedido {
  /** O vale-transporte do mês que passa desta parte do salário merece uma olhada na rota. */
  vtAcimaDoSalarioPct: number
}

const VT_ACIMA_DO_SALARIO_PADRAO = 30

export function lerPedidoBeneficio(config: { pedidoBeneficio?: Partial<ParametrosDoPedido> }): ParametrosDoPedido {
  const pct = config.pedidoBeneficio?.vtAcimaDoSalarioPct
  return { vtAcimaDoSalarioPct: typeof pct === 'number' && pct >= 1 && pct <= 100 ? pct : VT_ACIMA_DO_SALARIO_PADRAO }
}
