/*
 * Creates a stock request and answers with its id and number. Checks that need no transaction run
 * first; then one transaction looks for an earlier request under the same id, validates the lines
 * and writes the new one as 'aguardando'. No stock is reserved at this point.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { criarNaMesa } from '@/data/servidor/mesa'
import { umId } from '@/data/servidor/umId'
import { problemaDaLinha } from '../saldos/conferirDocumento'
import { mesmoPedido } from '../saldos/mesmoPedido'
import { semRepetidas } from '../saldos/requisicao'
import { MOTIVOS_DE_SAIDA } from '../saldos/vocabulario'
import type { LinhaDaRequisicao, RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado, exigirAlmoxarifado } from './acao'
import { conferirDestino } from './destino'
import { chave, destinoDaRequisicao, diaOuNulo, linhaPedida, textoOuNulo } from './entradas'
import { MesaDoEstoque } from './mesaDoEstoque'

export default acaoDoAlmoxarifado({
  entrada: z.object({
    chave: chave.optional(),
    requisicao: z.object({
      localId: umId,
      destino: destinoDaRequisicao,
      motivo: textoOuNulo(60),
      prioridade: z.enum(['normal', 'urgente']),
      precisaEm: diaOuNulo,
      observacao: textoOuNulo(2000),
      linhas: z.array(linhaPedida).max(200),
    }),
  }),
  // The caller's `chave` becomes the document id, so resending it finds the first request instead
  // of creating a second. Without it, each call gets a new id.
  async executar({ requisicao: pedida, chave: requisicaoId = novoId() }, contexto) {
    const { ator, banco } = contexto
    exigirAlmoxarifado(ator)
    recusarSe(!pedida.linhas.length && 'Inclua ao menos um item.')
    recusarSe(!MOTIVOS_DE_SAIDA.some(({ valor }) => valor === pedida.motivo) && 'Escolha o motivo da requisição.')
    const { destino, freelancer } = await conferirDestino(contexto, pedida.destino)
    if (freelancer)
      throw recusa(
        'Uniforme e EPI em nome de quem trabalha por diária criam prova de vínculo. Peça o material para o posto.',
      )
    const pedidas = semRepetidas(pedida.linhas)
    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      // Looked up before `proximoNumero`, so a repeated send returns the existing number without
      // asking for another.
      const jaCriada = await t.ler<RequisicaoDoAlmoxarifado>(`${mesa.raiz}/almox_requisicoes/${requisicaoId}`)
      if (jaCriada) {
        // Compares the output of `semRepetidas`, because that is what was stored; the raw lines
        // could differ from it for the same request.
        if (mesmoPedido({ ...pedida, linhas: pedidas }, jaCriada)) return { id: requisicaoId, numero: jaCriada.numero }
        throw recusa(
          `A requisição ${jaCriada.numero} já foi enviada com o que estava aqui antes. Confira-a e, se for preciso, cancele-a antes de pedir de novo.`,
        )
      }
      await mesa.nomeDoLocal(pedida.localId)
      // Must come before the lines are built: `mesa.itens.get(itemId)!` below assumes the item is
      // there.
      await mesa.trazer(pedida.linhas.map(({ itemId }) => itemId))
      for (const linha of pedida.linhas) recusarSe(problemaDaLinha(linha, mesa, pedida))
      // The spread comes first so that the checked `destino` and the rebuilt `linhas` replace what
      // the caller sent.
      const requisicao: Omit<RequisicaoDoAlmoxarifado, 'id'> = {
        ...pedida,
        destino,
        numero: await mesa.proximoNumero('REQ'),
        estado: 'aguardando',
        quando: mesa.quando,
        solicitante: { uid: ator.uid, nome: ator.nome },
        linhas: pedidas.map(({ itemId, tamanho, quantidade }): LinhaDaRequisicao => {
          // Only the first photo is copied: ['a', 'b'] gives foto 'a', while a missing list leaves
          // the key out instead of storing undefined.
          const { nome, unidade = 'un', fotos: [foto] = [] } = mesa.itens.get(itemId)!
          return { itemId, nome, unidade, ...(foto && { foto }), tamanho, quantidade }
        }),
      }
      criarNaMesa(mesa, 'almox_requisicoes', requisicaoId, requisicao)
      return { id: requisicaoId, numero: requisicao.numero }
    })
  },
})
