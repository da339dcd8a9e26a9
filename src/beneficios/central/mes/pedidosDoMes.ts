/*
 * Sets the month's lines against the orders that already exist, in two ways. One tells, for each
 * benefit and company, how far its monthly order has gone; the other proposes what is still to be
 * bought. Both go through BENEFICIOS in its own order and accept a benefit without lines as an
 * empty list.
 */
import type { Mes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto } from '@/data/texto/basico'
import type { Beneficio } from '../../compraDeBeneficio'
import { conferirPropostaNoMes } from '../../pedidos/ajusteAoDireito'
import { BENEFICIOS, estadoNaTela, pedidoVivo, posicaoDoEstado } from '../../pedidos/estados'
import type {
  CabecalhoDoPedido,
  CompraDaPessoaNoMes,
  EstadoDoPedidoBeneficio,
  PedidoBeneficio,
  PropostaDoPedido,
} from '../../pedidos/tipos'
import { type MesEmCompra, proporNoMes } from '../propostas'
import { entraNoPedido } from './linhas'

type PorBeneficio = Readonly<Partial<Record<Beneficio, readonly CompraDaPessoaNoMes[]>>>

export interface SituacaoDoMes {
  beneficio: Beneficio
  empresaId: string
  empresaNome: string
  pessoas: number
  /**
   * Null when no live monthly order exists for this benefit and company; rotulo then says it has
   * yet to be assembled.
   */
  estado: EstadoDoPedidoBeneficio | null
  rotulo: string
}

export function situacaoDosPedidosDoMes(
  competencia: Mes,
  linhas: PorBeneficio,
  empresas: readonly { id: string; nome: string }[],
  pedidos: readonly CabecalhoDoPedido[],
): SituacaoDoMes[] {
  // One-off orders do not count as the monthly one. The highest posicaoDoEstado comes first, so
  // the find below picks the most advanced order when a company has several. filter has already
  // made a new array, so sort does not reorder the caller's.
  const mensais = pedidos
    .filter(pedido => pedido.competencia === competencia && !pedido.avulso && pedidoVivo(pedido))
    .sort((a, b) => posicaoDoEstado(b.estado) - posicaoDoEstado(a.estado))
  return BENEFICIOS.flatMap(beneficio =>
    [...agruparPor((linhas[beneficio] ?? []).filter(entraNoPedido), ({ func }) => func.empresaId ?? '')]
      .map(([empresaId, dela]) => {
        // A null company becomes blank on both sides; otherwise people without a company would not
        // meet their own order.
        const pedido = mensais.find(um => um.beneficio === beneficio && (um.empresaId ?? '') === empresaId)
        return {
          beneficio,
          empresaId,
          pessoas: dela.length,
          estado: pedido?.estado ?? null,
          empresaNome: empresas.find(({ id }) => id === empresaId)?.nome || empresaId || 'sem empresa',
          rotulo: pedido ? estadoNaTela(pedido).rotulo : 'Falta montar',
        }
      })
      .sort((a, b) => compararTexto(a.empresaNome, b.empresaNome)),
  )
}

export interface PropostaDoMes {
  proposta: PropostaDoPedido
  /**
   * The part of proposta left after the conference with existing orders, and what actually gets
   * assembled.
   */
  novas: PropostaDoPedido
  jaComprados: number
  peloSaldo: number
  /** Quantas das novas já esperam noutro rascunho. */
  emRascunho: number
  /**
   * VT is exempt, since its operator is not chosen through the company's supplier field.
   */
  faltaFornecedora: boolean
}

export const propostasDoMes = (
  linhas: PorBeneficio,
  mes: MesEmCompra,
  pedidos: readonly PedidoBeneficio[],
): PropostaDoMes[] =>
  BENEFICIOS.flatMap(beneficio => proporNoMes(linhas[beneficio] ?? [], beneficio, mes)).flatMap(proposta => {
    const { novas, jaComprados, peloSaldo, emRascunho } = conferirPropostaNoMes(proposta, pedidos)
    // A proposal with nothing new is dropped whole, along with its count of people already bought.
    if (!novas.linhas.length) return []
    // The ids may include people who are not among the new lines, so they are crossed with novas.
    // This keeps the count between zero and the number of new lines, which the window relies on
    // when it compares the two to decide the starting tick.
    const esperam = new Set(emRascunho)
    return {
      proposta,
      novas,
      jaComprados: jaComprados.length,
      peloSaldo: peloSaldo.length,
      emRascunho: novas.linhas.filter(({ funcionarioId }) => esperam.has(funcionarioId)).length,
      faltaFornecedora: proposta.beneficio !== 'VT' && !proposta.operadora,
    }
  })
