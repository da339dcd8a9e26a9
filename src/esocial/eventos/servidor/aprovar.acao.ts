/*
 * Approves a batch of draft events. Inside one mesa it loads the events, refuses the request if
 * all of them were withdrawn, sends the drafts on to the queue and leaves one note per company.
 * Events that are no longer drafts are passed over without an error.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { APROVADOS_POR_PEDIDO } from '@/cadastro/esocial/situacoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import type { EventoEsocial, SituacaoDoEventoEsocial } from '../../tipos'
import { entradaNaFila } from './dependencias'
import { naMesa } from './mesa'
import { conferirQuePodeSeguir, eventoPedido, nomeDoEvento, recusaPelaSituacao } from './pedidoSobreEvento'

const RETIRADOS: readonly SituacaoDoEventoEsocial[] = ['descartado', 'cancelado']

/** O que já foi aprovado fica como está: repetir o pedido não faz mal. */
export default acaoDoEsocial({
  entrada: z.object({ eventoIds: z.array(umId).min(1).max(APROVADOS_POR_PEDIDO) }),
  executar: ({ eventoIds }, contexto) =>
    naMesa(contexto, async mesa => {
      const aprovacao = { aprovadoEm: agoraEmISO(), aprovadoPorNome: contexto.ator.nome }
      // Repeated ids are dropped, or the same draft would be queued and counted twice.
      const eventos = await Promise.all([...new Set(eventoIds)].map(id => eventoPedido(mesa, id)))
      // One event outside these situations is enough to go on; the withdrawn ones are then skipped
      // by the filter below.
      if (eventos.every(({ situacao }) => RETIRADOS.includes(situacao)))
        throw recusaPelaSituacao(eventos[0]!, 'Só se aprova um rascunho.')
      const rascunhos = eventos.filter(({ situacao }) => situacao === 'rascunho')
      const porEmpresa = new Map<string, EventoEsocial[]>()
      for (const evento of rascunhos) {
        await conferirQuePodeSeguir(mesa, evento)
        // entradaNaFila decides whether the event goes to the queue or waits for others; the
        // approval data is recorded either way.
        mesa.mudarEvento(evento.id, { ...(await entradaNaFila(mesa, evento)), ...aprovacao })
        porEmpresa.set(evento.empresaId, [...(porEmpresa.get(evento.empresaId) ?? []), evento])
      }
      for (const [empresaId, dela] of porEmpresa)
        mesa.anotar('aprovar', empresaId, dela.length > 1 ? `${dela.length} eventos` : nomeDoEvento(dela[0]!))
      // Counts just the drafts approved now, so a repeated request answers 0.
      return { aprovados: rascunhos.length }
    }),
})
