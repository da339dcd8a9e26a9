/*
 * Exposes the term's actions as a server function gated by `cuidaDaAgenda`. The whole action runs
 * in one transaction, so its reads and writes stand or fall together.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { cuidaDaAgenda } from '../../direitos'
import { agirNoTermo, pedidoDoTermo, type RespostaDoTermo } from './agirNoTermo'

export default funcao({
  entrada: z.object({ eventoId: umId, pedido: pedidoDoTermo }),
  quem: cuidaDaAgenda,
  executar: ({ eventoId, pedido }, { banco, ator }): Promise<RespostaDoTermo> =>
    banco.transacao(t => agirNoTermo(t, ator, eventoId, pedido)),
})
