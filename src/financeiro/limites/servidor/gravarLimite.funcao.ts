/*
 * Creates or edits one spending limit inside the single document that holds the environment's
 * whole list. The work runs in one transaction: it reads the list, checks the right to write,
 * merges the edit with what is stored, validates the result, finds the target's name, and writes
 * the list back together with a trail entry. Because the list is rewritten whole, a read outside
 * the transaction would let two editors erase each other's limits.
 */
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { juntarEdicao } from '@/data/servidor/juntarEdicao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId, umIdOuVazio } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { ehDoFinanceiro } from '../../direitos'
import { podeGravarLimite, registroDoLimite } from '../registroDoLimite'
import { COLECAO_DO_ESCOPO } from '../tipos'
import { validarLimite } from '../validarLimite'
import { caminhoDosLimites, lerLimites } from './lerAvisosDosLimites'

const teto = z.object({
  tipo: z.enum(['valor', 'percentual-da-receita']),
  valorCentavos: z.int().optional(),
  percentual: z.number().optional(),
})

/**
 * A modo that is absent or unknown is read as 'avisar'. This also holds when a stored limit goes
 * through this schema before the merge.
 */
const campos = teto.extend({
  escopo: z.enum(['cliente', 'posto', 'setor']),
  alvoId: umIdOuVazio,
  categoriaId: umIdOuVazio.nullish(),
  anual: teto.nullish(),
  modo: z.enum(['avisar', 'aprovar']).catch('avisar'),
  alertaPct: z.number().optional(),
  observacao: z.string().max(2000).optional(),
})

/** Muda um limite na lista como ela está agora: o que outra pessoa acabou de gravar não se perde. */
export default funcao({
  entrada: z.object({
    id: umId,
    campos: campos.optional(),
    /** Os campos como a pessoa os abriu. */
    aoAbrir: campos.optional(),
    ativo: z.boolean().optional(),
  }),
  quem: ehDoFinanceiro,
  executar: (pedido, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      const limites = await lerLimites(t, ator.orgId)
      const antigo = limites.find(limite => limite.id === pedido.id)
      // The right is judged on the limit as stored, not as requested: a limit in 'aprovar' stays
      // closed to those who may not change it even if the request itself sets modo to 'avisar'.
      if (!podeGravarLimite(ator, antigo))
        throw new ErroDaNuvem(
          'permission-denied',
          antigo?.modo === 'aprovar'
            ? 'Só o Admin muda um limite que pede aprovação.'
            : 'Você não pode gravar limites.',
        )
      // With fields and a stored limit, the edit is merged; parse first strips the stored one to
      // the editable fields, leaving out id and history. With only ativo, the stored limit goes on
      // as it is. With neither fields nor a stored limit there is nothing to save, and the next
      // check refuses.
      const novos =
        pedido.campos && antigo
          ? juntarEdicao(pedido.aoAbrir, pedido.campos, campos.parse(antigo))
          : (pedido.campos ?? antigo)
      if (!novos) throw recusa('Este limite não existe.')
      // Both ends of a move are checked. Going from client c to post p gives cliente [c, null] and
      // posto [null, p].
      const alvosDo = (escopo: string) => [antigo, novos].map(um => (um?.escopo === escopo ? um.alvoId : null))
      await conferirLimites(contexto, { cliente: alvosDo('cliente'), posto: alvosDo('posto') })
      recusarSe(validarLimite(novos)[0]?.texto ?? null)

      const alvo = await t.ler<{ nome?: string }>(
        `orgs/${ator.orgId}/${COLECAO_DO_ESCOPO[novos.escopo]}/${novos.alvoId}`,
      )
      // The stored name stands in only while the target is the same, so a limit whose target no
      // longer exists can still be turned off, but none can be pointed at a missing target.
      const alvoNome = alvo?.nome || (antigo?.alvoId === novos.alvoId && antigo.alvoNome)
      if (!alvoNome) throw recusa('O cliente, o posto ou o setor escolhido não existe mais.')
      const novo = registroDoLimite(
        { ...novos, id: pedido.id, alvoNome, ativo: pedido.ativo ?? antigo?.ativo },
        { em: agoraEmISO(), por: ator.nome },
        antigo,
      )
      // The old entry is dropped by identity, so antigo must come from this same array. An edited
      // limit moves to the end of the list, and a new one removes nothing.
      t.gravar(caminhoDosLimites(ator.orgId), { limites: [...limites.filter(limite => limite !== antigo), novo] })
      const acao = antigo ? 'alteracao' : 'criacao'
      anotarNaTrilha(t, ator, {
        acao,
        colecao: 'financeiro_config',
        docId: 'limites',
        antes: antigo ? { ...antigo } : null,
        depois: { ...novo },
      })
      return { id: novo.id }
    }),
})
