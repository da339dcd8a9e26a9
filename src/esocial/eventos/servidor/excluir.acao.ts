/*
 * Asks for the deletion of an event the government has accepted, by drafting an S-3000 against it.
 * Reach, environment and coexistence are checked before pedirExclusao applies its own rules.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { pedirExclusao } from './exclusao'
import { naMesa } from './mesa'
import { conferirQuePodeSeguir, eventoPedido, motivoEscrito, nomeDoEvento } from './pedidoSobreEvento'

export default acaoDoEsocial({
  entrada: z.object({ eventoId: umId, motivo: motivoEscrito }),
  executar: ({ eventoId, motivo }, contexto) =>
    naMesa(contexto, async mesa => {
      const alvo = await eventoPedido(mesa, eventoId)
      await conferirQuePodeSeguir(mesa, alvo)
      const { desfecho, evento } = await pedirExclusao(mesa, alvo, { motivo })
      // Asking again with an open draft gives 'igual': same id back, no second trail entry.
      if (desfecho === 'criado') mesa.anotar('excluir', alvo.empresaId, `${nomeDoEvento(alvo)}: ${motivo}`)
      return { eventoId: evento.id }
    }),
})
