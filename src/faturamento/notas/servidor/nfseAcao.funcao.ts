/*
 * Single server entry for note and fiscal-setup actions: the `acao` field selects the input
 * schema, `cuidaDoFaturamento` governs who may call, and the request is then handed to one of two
 * handlers.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDoFaturamento } from '../../direitos'
import { agirNoFiscal, entradasFiscais } from '../../fiscal/servidor/acoesFiscais'
import { agirNaNota, pedidoDaNota } from './acoesDaNota'

/**
 * Compares `acao` with the literals of the note schemas, so a new option there is routed without a
 * change here.
 */
const ehDaNota = (pedido: { acao: string }): pedido is z.output<typeof pedidoDaNota> =>
  pedidoDaNota.options.some(({ shape }) => shape.acao.value === pedido.acao)

export default funcao({
  entrada: z.discriminatedUnion('acao', [...pedidoDaNota.options, ...entradasFiscais]),
  quem: cuidaDoFaturamento,
  executar: async (pedido, contexto) =>
    ehDaNota(pedido) ? agirNaNota(pedido, contexto) : agirNoFiscal(pedido, contexto),
})
