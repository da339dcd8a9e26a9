export const LIMITES_DO_PEDIDO = {
  /** Até que dia do mês o crédito cai quando a convenção não diz. */
  creditoDiaPadrao: { de: 1, ate: 28, padrao: 1 },
  avisoDiasUteis: { de: 0, ate: 20, padrao: 3 },
  variacaoAvisoPct: { de: 1, ate: 500, padrao: 15 },
  /** O vale-transporte do mês que passa desta parte do salário merece uma olhada na rota. */
  vtAcimaDoSalarioPct: { de: 1, ate: 100, padrao: 30 },
} as const

export type ParametrosDoPedido = Record<keyof typeof LIMITES_DO_PEDIDO, number>

export function parametrosDoPedidoBeneficio(config: {
  pedidoBeneficio?: Partial<ParametrosDoPedido> | null
}): ParametrosDoPedido {
  const ler = (campo: keyof ParametrosDoPedido) => {
    const { de, ate, padrao } = LIMITES_DO_PEDIDO[campo]
    const valor = config.pedidoBeneficio?.[campo]
    return typeof valor === 'number' && valor >= de && valor <= ate ? valor : padrao
  }
  return {
    creditoDiaPadrao: ler('creditoDiaPadrao'),
    avisoDiasUteis: ler('avisoDiasUteis'),
    variacaoAvisoPct: ler('variacaoAvisoPct'),
    vtAcimaDoSalarioPct: ler('vtAcimaDoSalarioPct'),
  }
}
