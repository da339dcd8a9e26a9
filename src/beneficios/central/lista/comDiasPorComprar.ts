import type { Mes } from '@/data/calendario/dias'
import type { BaseDoPedido } from '../../pedidos/baseDoPedido'
import { comprasDoMes } from '../../pedidos/compraDaPessoa'
import type { ForaDosPedidos } from '../../pedidos/pedidoAvulso'
import { entraNoPedido } from '../mes/linhas'

/** Dos que ficaram fora, a quem ainda há o que comprar: quem está de férias o mês inteiro não espera por nada. */
export function comDiasPorComprar(
  deFora: readonly ForaDosPedidos[],
  base: BaseDoPedido,
  competencia: Mes,
): ForaDosPedidos[] {
  const temDias = ({ func: { id } }: ForaDosPedidos, beneficio: ForaDosPedidos['faltam'][number]) =>
    comprasDoMes(base, competencia, beneficio, { ids: [id] }).some(entraNoPedido)
  return deFora
    .map(pessoa => ({ ...pessoa, faltam: pessoa.faltam.filter(beneficio => temDias(pessoa, beneficio)) }))
    .filter(({ faltam }) => faltam.length)
}
