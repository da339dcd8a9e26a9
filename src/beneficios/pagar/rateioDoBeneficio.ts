import type { Despesa, PedidoNaConta } from '@/data/lancamentos/despesa'
import { repartirProporcional } from '@/data/texto/numeros'
import { type LinhaDaDespesa, percorrerRateios } from '@/financeiro/rateio'
import { SEM_POSTO } from '../pedidos/tipos'

export function rateioValidoDoBeneficio({ beneficioPedido, valorCentavos }: Despesa) {
  const partes = beneficioPedido?.rateio
  if (!Array.isArray(partes) || !partes.length) return null
  if (!partes.every(parte => typeof parte?.postoId === 'string' && parte.postoId && Number.isInteger(parte.centavos)))
    return null
  return partes.reduce((soma, { centavos }) => soma + centavos, 0) === Math.round(valorCentavos) ? partes : null
}

/** O pedido é pago de uma vez, mas o dinheiro é de todos os postos dele. Nulo quando a conta não se reparte assim. */
export function repartirPelosPostos(despesa: Despesa, centavos: number) {
  const partes = rateioValidoDoBeneficio(despesa)
  if (!partes) return null
  const pesos: Record<string, number> = {}
  for (const parte of partes) pesos[parte.postoId] = (pesos[parte.postoId] ?? 0) + parte.centavos
  const quinhoes = repartirProporcional(centavos, pesos)
  return (
    quinhoes &&
    Object.entries(quinhoes).map(([postoId, quinhao]) => ({
      postoId: postoId === SEM_POSTO ? undefined : postoId,
      centavos: quinhao,
    }))
  )
}

/** O pedido como uma conta rateada qualquer: para quem a abre com `abrirRateios`, cada posto leva a sua parte também do que se pagou. */
export function comoContaRateada(despesa: Despesa): Despesa {
  // Um complemento pode tirar a um posto o que deu a outro, e uma conta rateada não tem partes negativas.
  const ganham = (rateioValidoDoBeneficio(despesa) ?? []).filter(({ centavos }) => centavos > 0)
  const pesos = Object.fromEntries(ganham.map(({ postoId, centavos }) => [postoId, centavos]))
  const quinhoes = repartirProporcional(Math.round(despesa.valorCentavos), pesos) ?? {}
  const partes = ganham
    .map(({ postoId }) => ({ postoId, centavos: quinhoes[postoId] ?? 0 }))
    .filter(({ centavos }) => centavos > 0)
  if (!partes.length) return despesa
  const { beneficioPedido: _, ...conta } = despesa
  const rateio = partes.map(({ postoId, centavos }) => ({
    categoriaId: despesa.categoriaId ?? null,
    postoId: postoId === SEM_POSTO ? null : postoId,
    centroCustoId: null,
    centavos,
  }))
  return rateio.length > 1 ? { ...conta, rateio } : { ...conta, postoId: rateio[0]!.postoId ?? '' }
}

const SEM_PAGAMENTO = { jurosCentavos: 0, multaCentavos: 0, descontoCentavos: 0, valorPagoCentavos: 0, pagamentos: [] }

function linhasDoPedido(despesa: LinhaDaDespesa, partes: NonNullable<PedidoNaConta['rateio']>): LinhaDaDespesa[] {
  const { postoId: _, ...conta } = despesa
  return partes.map(({ postoId, centavos }, i) => ({
    ...conta,
    id: `${conta.id}#${postoId}`,
    valorCentavos: centavos,
    ...(postoId !== SEM_POSTO && { postoId }),
    ...(i > 0 && { ...SEM_PAGAMENTO, parteExtraDoRateio: true as const }),
  }))
}

/** Como `percorrerRateios`, com uma linha também para cada posto de cada conta de pedido; o pagamento fica inteiro na primeira. */
export function percorrerContasDeBeneficio(contas: readonly Despesa[], ler: (linha: LinhaDaDespesa) => void) {
  let inteiras = 0
  const geral = percorrerRateios(contas, despesa => {
    const dePedido = despesa.status !== 'Cancelada' && Array.isArray(despesa.beneficioPedido?.rateio)
    const partes = dePedido ? rateioValidoDoBeneficio(despesa) : null
    if (dePedido && !partes) inteiras++
    if (partes) for (const linha of linhasDoPedido(despesa, partes)) ler(linha)
    else ler(despesa)
  })
  const aviso = `${inteiras} conta(s) de pedido de benefício tiveram o valor mudado à mão no Contas a Pagar — o rateio por posto não fecha mais e elas ficaram inteiras em estrutura.`
  return { naoAbertas: inteiras + geral.naoAbertas, avisos: [...(inteiras ? [aviso] : []), ...geral.avisos] }
}

export function ratearContasDeBeneficio(contas: readonly Despesa[] | null | undefined) {
  const despesas: LinhaDaDespesa[] = []
  return { despesas, ...percorrerContasDeBeneficio(contas ?? [], linha => despesas.push(linha)) }
}
