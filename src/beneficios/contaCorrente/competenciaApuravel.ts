import { type Dia, ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { abatimentosDoMes } from './acertosDosPedidos'
import { rotuloDaCompetencia } from './textos'

/** O que a primeira compra tirou do mês de antes dela, comprado por fora, só a apuração dele devolve. */
export function primeiroMesApuravel(daCompra: Mes, pedidos: readonly PedidoBeneficio[], empresaId: string): Mes {
  const antes = mesAnterior(daCompra)
  const contas = [...abatimentosDoMes(pedidos, antes, empresaId).porPessoa.values()].flatMap(dela => [...dela.values()])
  return contas.some(({ fora }) => fora) ? antes : daCompra
}

/** Nulo quando o mês pode ser apurado. `primeiroMes` é nulo enquanto não houve compra. */
export function avisoDaCompetencia(competencia: string, hoje: Dia, primeiroMes: Mes | null | undefined): string | null {
  if (!ehMes(competencia)) return `Competência "${competencia}" não é um mês (aaaa-mm).`
  const mes = rotuloDaCompetencia(competencia)
  if (!primeiroMes || competencia < primeiroMes)
    return `${mes} é anterior à compra de benefícios no sistema — não há pedido para comparar.`
  return competencia >= hoje.slice(0, 7)
    ? `${mes} ainda não acabou — a apuração é do mês fechado (o ponto ainda pode mudar).`
    : null
}
