/*
 * Validates a request to create or change events, then hands it to gravarNoites with the
 * transaction that umaVez supplies for the request's chave.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { ehDiaIso } from '@/data/calendario/dias'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { veValores } from '@/sessao/permissoes/direitos'
import { cuidaDaAgenda } from '../../direitos'
import { formularioPedido, gravarNoites, type RespostaDoEvento } from './gravarNoites'

export default funcao({
  entrada: z.object({
    chave: z.string().max(100),
    /** Sem ele, nascem eventos: um em cada data. */
    eventoId: umId.optional(),
    datas: z.array(z.string().refine(ehDiaIso)).max(60),
    form: formularioPedido,
    aoAbrir: formularioPedido.optional(),
    motivo: z.string().max(300),
  }),
  // Either right passes here; gravarNoites then requires 'editar' when eventoId is present and
  // 'inserir' when it isn't.
  quem: ator => cuidaDaAgenda(ator) && (atorPode(ator, 'editar') || atorPode(ator, 'inserir')),
  // poeVagas comes from the actor's rights, not the request; when false, creating events is
  // refused.
  executar: ({ chave, ...pedido }, contexto): Promise<RespostaDoEvento> =>
    contexto.umaVez(chave, t => gravarNoites(t, contexto.ator, { ...pedido, poeVagas: veValores(contexto.ator) })),
})
