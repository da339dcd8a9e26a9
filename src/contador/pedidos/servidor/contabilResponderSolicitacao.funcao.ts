/*
 * Records one reply to an adjustment request, from either side of the conversation. With `acao` it
 * is the accountant's decision; without it, the requester's answer. A single transaction appends
 * the message, moves the situation and, on acceptance, also creates the draft batch where the
 * adjustment will be worked on.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { ehContadorAdmitido } from '../../direitos'
import { conferirEmpresa, funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { anotarNaCentral } from '../../servidor/trilhaDaCentral'
import { novoRascunho } from '../../valores/lote'
import { caminhoDoLote } from '../../valores/servidor/lotes'
import { recusaDaResposta, situacaoDepoisDaResposta } from '../pedidoDeAjuste'
import { type MensagemDoPedido, nomeDoPedido, SOLICITACOES, type SolicitacaoDeAjuste } from '../solicitacao'

export default funcaoDaCentral({
  entrada: z.object({
    solicitacaoId: umId,
    acao: z.enum(['aceitar', 'perguntar', 'recusar']).optional(),
    texto: z.string().trim().default(''),
  }),
  // A coarse gate that lets both sides in; which of them may send this particular reply is known
  // only after the request is read.
  quem: ator => ehContadorAdmitido(ator) || temPapel(ator, ...EQUIPE),
  executar: ({ solicitacaoId, acao, texto }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const caminho = `orgs/${ator.orgId}/${SOLICITACOES}/${solicitacaoId}` as const
      const pedido = await t.ler<SolicitacaoDeAjuste>(caminho)
      if (!pedido) throw new ErroDaNuvem('not-found', 'Este pedido não existe mais.')
      const { empresaId } = pedido
      await conferirEmpresa(contexto, empresaId)
      // Example: an admitted accountant who sends no `acao` is refused unless the request was
      // opened under that same uid.
      if (acao ? !ehContadorAdmitido(ator) : pedido.pedidoPorUid !== ator.uid)
        throw new ErroDaNuvem('permission-denied', 'Só o contador decide o pedido, e só quem pediu responde a ele.')
      const problema = recusaDaResposta(pedido, acao, texto)
      if (problema) throw recusa(problema)

      const em = agoraEmISO()
      const alvo = nomeDoPedido(pedido)
      const mensagem: MensagemDoPedido = { de: 'quem_pediu', nome: ator.nome, em, texto }
      // The message is built as the requester's; for a decision, the later `de` overrides the one
      // spread before it.
      const conversa = [...pedido.conversa, acao ? { ...mensagem, de: 'contador', acao } : mensagem]
      const situacao = situacaoDepoisDaResposta(pedido, acao)
      // The id is generated before either write so the two records can point at each other: the
      // draft carries `solicitacaoId` and the request carries `loteId`.
      const loteId = acao === 'aceitar' ? novoId() : undefined
      if (loteId) {
        const rascunho = { empresaId, solicitacaoId, titulo: `Pedido de ajuste: ${alvo}` }
        t.criar(caminhoDoLote(ator.orgId, loteId), novoRascunho(rascunho, ator.uid, em))
      }
      // When nothing was accepted, the spread of undefined adds no `loteId` key to the update.
      t.atualizar(caminho, { situacao, conversa, ...(loteId && { loteId }) })
      anotarNaCentral(t, ator, { acao: `pedido-${acao ?? 'responder'}`, empresaId, alvo, porque: texto || null })
      // A reply that creates no draft still returns the one the request already had, or null.
      return { situacao, loteId: loteId ?? pedido.loteId ?? null }
    }),
})
