import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cuidaDaAgenda } from '../../direitos'
import { agirNoTermo, pedidoDoTermo, type RespostaDoTermo } from './agirNoTermo'

export default funcao({
  entrada: z.object({ eventoId: z.string().regex(/^[^/]{1,128}$/), pedido: pedidoDoTermo }),
  quem: cuidaDaAgenda,
  executar: ({ eventoId, pedido }, { banco, ator }): Promise<RespostaDoTermo> =>
    banco.transacao(t => agirNoTermo(t, ator, eventoId, pedido)),
})
