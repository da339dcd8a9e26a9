import type { Despesa } from '@/financeiro/despesa'
import { abrirRateios, type LinhaDaDespesa } from '@/financeiro/rateio'
import { SEM_POSTO } from '../pedidos/tipos'

export function rateioValidoDoBeneficio({ beneficioPedido, valorCentavos }: Despesa) {
  const partes = beneficioPedido?.rateio
  if (!Array.isArray(partes) || !partes.length) return null
  if (!partes.every(parte => typeof parte?.postoId === 'string' && parte.postoId && Number.isInteger(parte.centavos)))
    return null
  return partes.reduce((soma, { centavos }) => soma + centavos, 0) === Math.round(valorCentavos) ? partes : null
}

const SEM_PAGAMENTO = { jurosCentavos: 0, multaCentavos: 0, descontoCentavos: 0, valorPagoCentavos: 0, pagamentos: [] }

/** Uma linha para cada posto de cada conta de pedido; o pagamento fica inteiro na primeira. */
export function ratearContasDeBeneficio(contas: readonly Despesa[] | null | undefined) {
  const geral = abrirRateios(contas ?? [])
  let inteiras = 0
  const despesas = geral.despesas.flatMap((despesa): LinhaDaDespesa | LinhaDaDespesa[] => {
    if (despesa.status === 'Cancelada' || !Array.isArray(despesa.beneficioPedido?.rateio)) return despesa
    const partes = rateioValidoDoBeneficio(despesa)
    if (!partes) inteiras++
    const { postoId: _, ...conta } = despesa
    return (
      partes?.map(({ postoId, centavos }, i) => ({
        ...conta,
        id: `${conta.id}#${postoId}`,
        valorCentavos: centavos,
        ...(postoId !== SEM_POSTO && { postoId }),
        ...(i > 0 && { ...SEM_PAGAMENTO, parteExtraDoRateio: true as const }),
      })) ?? despesa
    )
  })
  const aviso = `${inteiras} conta(s) de pedido de benefício tiveram o valor mudado à mão no Contas a Pagar — o rateio por posto não fecha mais e elas ficaram inteiras em estrutura.`
  return { despesas, naoAbertas: inteiras + geral.naoAbertas, avisos: [...(inteiras ? [aviso] : []), ...geral.avisos] }
}
