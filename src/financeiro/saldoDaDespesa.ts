import type { Despesa, PagamentoDaDespesa } from './despesa'

const inteiro = (centavos: unknown): number => Math.round(Number(centavos)) || 0

/** A conta paga antes de existir a lista lê-se como um pagamento só. */
export function pagamentosDaDespesa(despesa: Despesa): PagamentoDaDespesa[] {
  const { pagamentos, dataPagamento, contaBancariaId } = despesa
  if (pagamentos?.length) return pagamentos
  const valorCentavos = inteiro(despesa.valorPagoCentavos)
  if (valorCentavos <= 0 || !dataPagamento) return []
  const encargosCentavos = inteiro(despesa.jurosCentavos) + inteiro(despesa.multaCentavos)
  return [{ em: dataPagamento, valorCentavos, encargosCentavos, ...(contaBancariaId && { contaBancariaId }) }]
}

export const principalDoPagamento = ({ valorCentavos, encargosCentavos }: PagamentoDaDespesa): number =>
  Math.max(0, inteiro(valorCentavos) - inteiro(encargosCentavos))

/** Juros e multa não são dívida: vão nos pagamentos, como encargos. */
export const valorDevidoDaDespesa = ({ valorCentavos, descontoCentavos }: Despesa): number =>
  inteiro(valorCentavos) - inteiro(descontoCentavos)

export function saldoAPagar(despesa: Despesa): number {
  if (despesa.status === 'Pago' || despesa.status === 'Cancelada') return 0
  const pago = pagamentosDaDespesa(despesa).reduce((soma, pagamento) => soma + principalDoPagamento(pagamento), 0)
  return Math.max(0, valorDevidoDaDespesa(despesa) - pago)
}
