/*
 * Applies one change to an organisation's public links and records it in the audit trail. The
 * rules live in mudarLinks; this function supplies the actor, the time and a fresh token, then
 * writes the result. Reading, deciding and writing share one transaction, so the decision rests on
 * the links as they are at that moment.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { conjuntoDe, type LinksDosEventos, mudarLinks, semOsTokens } from '../conjuntoDeLinks'
import { cuidaDosLinks } from '../quemCuida'

const CONFIG = 'eventos_links'

/** No servidor, duas pessoas que mexem juntas não derrubam o link que a outra acabou de gerar. */
export default funcao({
  entrada: z.object({
    tipo: z.enum(['cadastro', 'atualizacao']),
    acao: z.enum(['criar', 'gerar', 'revogar', 'reativar', 'tornarAtual']),
    motivo: z.string().max(300),
    token: z.string().max(64).optional(),
  }),
  quem: cuidaDosLinks,
  executar: ({ tipo, ...pedido }, { banco, ator }): Promise<{ aviso: string }> =>
    banco.transacao(async t => {
      const caminho = `orgs/${ator.orgId}/config/${CONFIG}` as const
      const antes = await t.ler<LinksDosEventos>(caminho)
      const feita = mudarLinks(antes, tipo, {
        ...pedido,
        quem: { uid: ator.uid, nome: ator.nome },
        agora: agoraEmISO(),
        tokenNovo: novoId(40),
      })
      // Comes before both writes, so a refused request changes neither the links nor the trail.
      if (!feita.ok) throw recusa(feita.motivo)
      // The spread keeps the links of the other type, which share this document.
      t.gravar(caminho, { ...antes, [tipo]: feita.mudanca })
      // Written through the same transaction as the change, with the tokens taken out on both
      // sides.
      anotarNaTrilha(t, ator, {
        acao: antes ? 'alteracao' : 'criacao',
        colecao: 'config',
        docId: CONFIG,
        antes: antes && { [tipo]: semOsTokens(conjuntoDe(antes, tipo)) },
        depois: { [tipo]: semOsTokens(feita.mudanca) },
      })
      return { aviso: feita.aviso }
    }),
})
