/*
 * Posts a stock document, at most once per idempotency key. Permission, destination and supplier
 * are settled before the transaction. Inside it, a document already stored under the key is either
 * returned or refused; otherwise a new one is posted, and the requisition it answers, if there is
 * one, is attended with it.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import type { JaGravado } from '../saldos/chamarAlmoxarifado'
import { mesmoPedido } from '../saldos/mesmoPedido'
import type { DocumentoDoAlmoxarifado } from '../tiposDoMaterial'
import { acaoDoAlmoxarifado, exigirPermissao } from './acao'
import { conferirDestino } from './destino'
import { documentoParaGravar } from './entradas'
import { lancarDocumento, MesaDoEstoque } from './mesaDoEstoque'
import { atenderRequisicao, conferirAtendimento, lerRequisicao } from './requisicaoNaMesa'

export default acaoDoAlmoxarifado('documento', {
  entrada: z.object({ documento: documentoParaGravar }),
  async executar({ documento: pedido }, contexto) {
    const { banco, ator } = contexto
    exigirPermissao(ator, permissaoDoMovimento(pedido.tipo)!)
    // For other types a destination that was sent is dropped and becomes null.
    const pedeDestino = pedido.tipo === 'saida' || pedido.tipo === 'devolucao'
    const destino = pedeDestino && pedido.destino ? await conferirDestino(contexto, pedido.destino) : null
    const { fornecedorId } = pedido
    const fornecedor = fornecedorId
      ? await banco.ler<{ nome?: string }>(`orgs/${ator.orgId}/fornecedores/${fornecedorId}`)
      : null

    return banco.transacao(async t => {
      const mesa = new MesaDoEstoque(t, contexto)
      // The key is the document id, so a repeated request finds what the first one stored.
      const documentoId = pedido.chaveIdempotencia
      const jaGravado = await t.ler<DocumentoDoAlmoxarifado>(`${mesa.raiz}/almox_documentos/${documentoId}`)
      if (jaGravado) {
        // A resposta de antes se perdeu, e a pessoa pode ter mudado o carrinho: dizer que deu certo esconderia a diferença.
        if (!mesmoPedido(pedido, jaGravado))
          throw recusa(
            `O documento ${jaGravado.numero} já foi gravado com o que estava aqui antes. Confira-o e, se for preciso, estorne-o antes de gravar de novo.`,
            { jaGravado: { id: documentoId, numero: jaGravado.numero } satisfies JaGravado },
          )
        // A repeat of the same request ends here, before stock or requisition is touched again.
        return jaGravado
      }
      const requisicao = pedido.requisicaoId ? await lerRequisicao(mesa, pedido.requisicaoId) : null
      // The spread comes first so that the checked destination replaces the one in the request.
      const documento = await lancarDocumento(mesa, documentoId, {
        ...pedido,
        destino,
        fornecedorNome: fornecedor?.nome ?? null,
      })
      if (requisicao) {
        // The check needs the posted document, and it comes before the requisition is changed.
        conferirAtendimento(requisicao, documento)
        atenderRequisicao(mesa, requisicao, documento)
      }
      mesa.guardarSaldos()
      return documento
    })
  },
})
