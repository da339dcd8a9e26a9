import { type Dia, ehMes } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { pedidoPaga } from '../pedidos/estados'
import type { PedidoBeneficio } from '../pedidos/tipos'
import type { PoliticaBeneficio } from '../tipos'
import { regrasDe } from './campos'

type Pedido = Pick<PedidoBeneficio, 'estado' | 'competencia' | 'beneficio' | 'empresaNome'> & {
  totais: { totalCentavos: number }
}

export interface ContextoDoRetroativo {
  fechadoAte?: string | null
  pedidos: readonly Pedido[]
  hoje: Dia
}

interface Mudanca {
  atual: PoliticaBeneficio
  editada: PoliticaBeneficio
  aPartirDe: Dia
  contexto: ContextoDoRetroativo
}

export function bloqueioDoFechamento(aPartirDe: Dia, fechadoAte: string | null | undefined): string | null {
  const mes = aPartirDe.slice(0, 7)
  const ultimo = fechadoAte?.slice(0, 7)
  return ehMes(ultimo) && mes <= ultimo
    ? `A competência ${mesBr(mes)} está FECHADA no financeiro (fechado até ${mesBr(ultimo)}): a mudança não pode começar nela. Escolha um dia depois do fechamento — ou reabra a competência no Financeiro.`
    : null
}

function diferencasDoPedido(pedido: Pedido, { atual, editada, aPartirDe }: Mudanca): string[] {
  const { beneficio, competencia, empresaNome, estado, totais } = pedido
  return regrasDe(atual).flatMap(({ id, tipo, valorCentavos: antigo }) => {
    const novo = regrasDe(editada).find(regra => regra.id === id)?.valorCentavos ?? antigo
    if (tipo !== beneficio || !(antigo > 0) || novo === antigo) return []
    const diferenca = Math.round((totais.totalCentavos * (novo - antigo)) / antigo)
    return `O pedido de ${beneficio} de ${mesBr(competencia)}${empresaNome ? ` (${empresaNome})` : ''}, ${estado}, de ${formatarCentavos(totais.totalCentavos)}, foi comprado a ${formatarCentavos(antigo)} por vale. Com ${formatarCentavos(novo)} a partir de ${diaBr(aPartirDe)}, a diferença é de até ${formatarCentavos(diferenca)} (se todos do pedido forem desta convenção) — o que já foi comprado não muda; a diferença vira acerto no pedido seguinte.`
  })
}

export function previaDoRetroativo(mudanca: Mudanca): { bloqueio: string | null; avisos: string[] } {
  const { aPartirDe, contexto } = mudanca
  const bloqueio = bloqueioDoFechamento(aPartirDe, contexto.fechadoAte)
  if (bloqueio) return { bloqueio, avisos: [] }
  const mes = aPartirDe.slice(0, 7)
  const avisos = contexto.pedidos
    .filter(pedido => pedido.competencia >= mes && pedidoPaga(pedido))
    .flatMap(pedido => diferencasDoPedido(pedido, mudanca))
  if (aPartirDe < contexto.hoje)
    avisos.push(
      `A data já passou (${diaBr(aPartirDe)}): a Prévia da Folha dos meses ainda abertos desde ${mesBr(mes)} recalcula o vale e o DESCONTO da pessoa com a regra nova — e o crédito que já foi feito continua o do valor antigo.`,
    )
  return { bloqueio: null, avisos }
}
