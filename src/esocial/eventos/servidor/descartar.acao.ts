/*
 * Discards an event at a person's request, in a single transaction. The event is first loaded
 * through a check of the person's reach, then its state is tested, and only then do the withdrawal
 * and the trail entry get written.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { aindaSeDescarta } from '@/cadastro/esocial/situacoes'
import { umId } from '@/data/servidor/umId'
import { naMesa } from './mesa'
import { eventoPedido, motivoEscrito, nomeDoEvento, recusaPelaSituacao } from './pedidoSobreEvento'
import { retirarEvento } from './rascunhos'

export default acaoDoEsocial({
  entrada: z.object({ eventoId: umId, motivo: motivoEscrito }),
  executar: ({ eventoId, motivo }, contexto) =>
    naMesa(contexto, async mesa => {
      const evento = await eventoPedido(mesa, eventoId)
      // A repeated request ends here as a success, with no second write or trail entry.
      if (evento.situacao === 'descartado') return {}
      if (!aindaSeDescarta(evento))
        throw recusaPelaSituacao(evento, 'Só se descarta o que não está na fila nem foi aceito.')
      await retirarEvento(mesa, evento, 'descartado', motivo)
      // The 'descartado' state written by retirarEvento does not wake the queue, yet
      // dependenciasAceitas counts a discarded S-2200 as met, so its waiters can now move.
      if (evento.codigo === 'S-2200') mesa.chamarAFila()
      mesa.anotar('descartar', evento.empresaId, `${nomeDoEvento(evento)} — ${motivo} [${eventoId}]`)
      return {}
    }),
})
