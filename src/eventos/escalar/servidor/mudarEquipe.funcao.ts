/*
 * Runs one requested team change inside a transaction, for callers who look after the agenda and
 * may edit. A refusal thrown by `mudarEquipeDaNoite` rejects the call, so `ok: true` means it
 * wasn't refused.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { cuidaDaAgenda } from '../../direitos'
import { mudancaPedida, mudarEquipeDaNoite } from './mudarEquipeDaNoite'

export default funcao({
  entrada: z.object({ eventoId: umId, mudanca: mudancaPedida }),
  quem: ator => cuidaDaAgenda(ator) && atorPode(ator, 'editar'),
  executar: ({ eventoId, mudanca }, { banco, ator }): Promise<{ ok: true }> =>
    banco.transacao(async t => {
      await mudarEquipeDaNoite(t, ator, eventoId, mudanca)
      return { ok: true }
    }),
})
