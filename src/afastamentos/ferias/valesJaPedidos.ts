/*
 * Warns, when a vacation is cancelled, that vouchers for some of its months were already ordered
 * without those days. The months still ahead are worked out first, the orders for them are read
 * once, and each month is kept if at least one order meets all the conditions. The filtering takes
 * the day and the orders as arguments, apart from the reading.
 */
import { onde } from '@nuvem/cliente/banco'
import { pessoaRecebeBeneficio } from '@/beneficios/compraDeBeneficio'
import { PEDIDOS } from '@/beneficios/pedidos/blocos'
import { pedidoPaga } from '@/beneficios/pedidos/estados'
import type { CabecalhoDoPedido } from '@/beneficios/pedidos/tipos'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import { datasDasFerias } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, mesesEntre } from '@/data/calendario/dias'
import { hoje, paraMs } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { emLista } from '@/data/texto/basico'
import type { Ferias } from '../tipos'

type Pedido = Pick<
  CabecalhoDoPedido,
  'competencia' | 'empresaId' | 'beneficio' | 'estado' | 'congeladoEm' | 'recorte' | 'pessoasIds' | 'avulso'
>

/** Os meses destas férias, de hoje em diante. */
function mesesPorVir({ inicio, fim, diasGozados }: Ferias, noDia: Dia): Mes[] {
  // Without a stored end, it is derived from the start and the number of days taken.
  const ate = fim || datasDasFerias(inicio, diasGozados).fimISO
  // ISO dates compare correctly as text. For 2026-10-19 to 2026-11-17 seen on 2026-11-02, counting
  // starts on the 2nd and only 2026-11 remains; seen on 2026-11-18, nothing does.
  const desde = inicio > noDia ? inicio : noDia
  return desde > ate ? [] : mesesEntre(desde.slice(0, 7), ate.slice(0, 7))
}

/** Os meses cujo vale se comprou já sem os dias das férias: canceladas, a pessoa trabalha neles sem vale. */
export function mesesPedidosSemEles(ferias: Ferias, ficha: Funcionario, pedidos: readonly Pedido[], noDia: Dia): Mes[] {
  // A missing creation date counts as 0, so any frozen order comes after it; an order with no
  // freezing date also counts as 0 and never passes the strict comparison below.
  const lancadasEm = paraMs(ferias.criadoEm) ?? 0
  // The company is looked up month by month, since the order must belong to the one the person was
  // under in that month. Extra orders (avulso) are left out.
  return mesesPorVir(ferias, noDia).filter(mes =>
    pedidos.some(
      pedido =>
        pedido.competencia === mes &&
        pedido.empresaId === empresaNoMes(ficha, mes) &&
        !pedido.avulso &&
        pedidoPaga(pedido) &&
        (pedido.recorte === 'todos' || pedido.pessoasIds.includes(ferias.funcionarioId)) &&
        (paraMs(pedido.congeladoEm) ?? 0) > lancadasEm &&
        pessoaRecebeBeneficio(ficha, mes, pedido.beneficio),
    ),
  )
}

/** Vazio também para quem não lê os pedidos. */
export async function avisoDosValesJaPedidos(ferias: Ferias, ficha: Funcionario): Promise<string> {
  const meses = mesesPorVir(ferias, hoje())
  // Stops before the query when the vacation is entirely past, which also keeps an empty list out
  // of the "in" filter.
  if (!meses.length) return ''
  // Any read failure becomes an empty list, so the warning goes missing without stopping the
  // caller.
  const pedidos = await lerUmaVez(PEDIDOS, onde('competencia', 'in', meses)).catch(() => [])
  const sem = mesesPedidosSemEles(ferias, ficha, pedidos, hoje())
  return sem.length ? `O vale de ${emLista(sem.map(mesBr))} já foi pedido sem estes dias: faça um pedido avulso.` : ''
}
