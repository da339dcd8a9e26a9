/*
 * Shows the state of a provider's update link and, on request, releases it. Both actions go
 * through one transaction that reads the provider and the attempts, and both answer with the same
 * summary, so the screen gets the new state without asking again.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { liberaOLinkDeAtualizacao, veOLinkDeAtualizacao } from '../quemCuida'
import { liberado, type SituacaoDoLinkDeAtualizacao, situacaoDoLink, type TentativasDoLink } from '../tentativasDoLink'

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('ver'), prestadorId: umId }),
    z.object({ acao: z.literal('liberar'), prestadorId: umId, motivo: z.string().trim().min(3).max(300) }),
  ]),
  quem: veOLinkDeAtualizacao,
  executar: (pedido, { banco, ator }): Promise<SituacaoDoLinkDeAtualizacao> =>
    banco.transacao(async t => {
      const raiz = `orgs/${ator.orgId}`
      const ficha = await t.ler(`${raiz}/prestadores/${pedido.prestadorId}`)
      if (!ficha) throw recusa('Este prestador não existe mais.')
      const caminho = `${raiz}/prestadores_links/${pedido.prestadorId}` as const
      let tentativas: TentativasDoLink | null = await t.ler(caminho)
      if (pedido.acao === 'liberar') {
        // The quem rule admits whoever may see the link, so releasing needs its own check, made
        // before anything is written.
        if (!liberaOLinkDeAtualizacao(ator))
          throw new ErroDaNuvem('permission-denied', 'Só o Admin libera o link de atualização.')
        tentativas = liberado(tentativas, ator.nome, pedido.motivo)
        t.gravar(caminho, tentativas)
      }
      // A cpf made only of spaces counts as missing.
      return situacaoDoLink(tentativas, !!ficha.cpf?.trim())
    }),
})
