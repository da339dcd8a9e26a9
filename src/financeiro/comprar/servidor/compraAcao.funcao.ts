/*
 * Receives one request, whose acao field selects both the schema that validates it and the handler
 * that carries it out, and runs it inside contexto.umaVez. Creating goes straight to its handler;
 * the other actions first load the purchase into a mesa, which is passed to the handler and read
 * again for the reply.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDasCompras } from '../direitos'
import type { Compra } from '../tipos'
import { type CompraNaMesa, porACompraNaMesa } from './compraNaMesa'
import { entradaDaEntrega, entradaDoLancamento, lancar, receber } from './entregas'
import { cotar, entradaDaCotacao, entradaDaEscolha, entradaDoPasso, escolher, mudarDeEtapa } from './etapas'
import { criar, editar, entradaDaCriacao, entradaDaEdicao } from './requisicoes'

/**
 * A new action needs its schema here and its case in agir.
 */
const acao = z.discriminatedUnion('acao', [
  entradaDaCriacao,
  entradaDaEdicao,
  entradaDaCotacao,
  entradaDaEscolha,
  entradaDoPasso,
  entradaDaEntrega,
  entradaDoLancamento,
])

/**
 * Creating is excluded from the type because there is no purchase to load yet.
 */
function agir(mesa: CompraNaMesa, pedido: Exclude<z.output<typeof acao>, { acao: 'criar' }>) {
  switch (pedido.acao) {
    case 'editar':
      return editar(mesa, pedido)
    case 'cotar':
      return cotar(mesa, pedido)
    case 'escolher':
      return escolher(mesa, pedido)
    case 'mudar':
      return mudarDeEtapa(mesa, pedido)
    case 'receber':
      return receber(mesa, pedido)
    case 'lancar':
      return lancar(mesa, pedido)
  }
}

/** Tudo o que acontece a um pedido de compra, menos aprovar e recusar. Responde com o pedido como ficou, e o que houver a avisar. */
export default funcao({
  entrada: z.object({ chave: z.string().max(100).optional() }).and(acao),
  quem: cuidaDasCompras,
  executar: (pedido, contexto): Promise<Compra & { aviso?: string }> =>
    contexto.umaVez(pedido.chave, async t => {
      // This comes on top of cuidaDasCompras: handling purchases is not enough without the
      // matching right to insert or edit.
      const precisa = pedido.acao === 'criar' ? 'inserir' : 'editar'
      if (!atorPode(contexto.ator, precisa))
        throw new ErroDaNuvem('permission-denied', `Seu acesso não permite ${precisa} pedidos de compra.`)
      if (pedido.acao === 'criar') return criar(t, contexto, pedido)
      const mesa = await porACompraNaMesa(t, contexto, pedido.compraId)
      const aviso = await agir(mesa, pedido)
      // Read after agir, so the reply carries what the handler left in the mesa. The key is absent
      // when there is nothing to warn about.
      return aviso ? { ...mesa.compra, aviso } : mesa.compra
    }),
})
