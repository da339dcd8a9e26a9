/*
 * Puts an event back on the road to the government. An event still in the queue after failed
 * attempts just loses its waiting time; a rejected one is rebuilt, rehearsed and queued as if new,
 * under the same event id. Any other situation is refused, and a request that passes is noted in
 * the log.
 */
import { z } from 'zod'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { seRefazDoCadastro } from '@/cadastro/esocial/situacoes'
import { umId } from '@/data/servidor/umId'
import type { EventoEsocial } from '../../tipos'
import { entradaNaFila } from './dependencias'
import { naMesa } from './mesa'
import { ensaiarEvento } from './montarEvento'
import { conferirQuePodeSeguir, eventoPedido, nomeDoEvento, recusaPelaSituacao } from './pedidoSobreEvento'
import { cadastroEhDoEvento, refazerDoCadastro } from './refazer'

/** Sem o Id antigo, a fila o assina de novo. */
const DE_NOVO = {
  idEvento: null,
  loteId: null,
  protocolo: null,
  ocorrencias: [],
  tentativas: 0,
  proximaTentativaEm: null,
  ultimoErro: null,
} satisfies Partial<EventoEsocial>

export default acaoDoEsocial({
  entrada: z.object({ eventoId: umId }),
  executar: ({ eventoId }, contexto) =>
    naMesa(contexto, async mesa => {
      const evento = await eventoPedido(mesa, eventoId)
      await conferirQuePodeSeguir(mesa, evento)
      // An event queued but never tried has no attempts to speed up, so it falls through to the
      // refusal below.
      if (evento.situacao === 'na_fila' && evento.tentativas) mesa.mudarEvento(eventoId, { proximaTentativaEm: null })
      else if (evento.situacao === 'rejeitado') {
        // The synchronous test comes first, so the employee record is not read when the rejection
        // does not call for a rebuild.
        const refaz = seRefazDoCadastro(evento) && (await cadastroEhDoEvento(mesa, evento))
        // Spread order matters: the rebuilt content comes after the reset, so its own
        // proximaTentativaEm survives. When there is no rebuild, or it returns null, the old
        // content stays and just the sending fields are cleared.
        const refeito = { ...evento, ...DE_NOVO, ...(refaz && (await refazerDoCadastro(mesa, evento))) }
        const avisos = await ensaiarEvento(refeito, await mesa.empresa(evento.empresaId))
        // The queue entry is spread last, so what it sets wins over the rejected situation still
        // carried by refeito.
        mesa.gravarEvento({ ...refeito, avisos, ...(await entradaNaFila(mesa, refeito)) })
      } else throw recusaPelaSituacao(evento, 'Só se reenvia o que foi rejeitado ou falhou no envio.')
      mesa.anotar('reenviar', evento.empresaId, nomeDoEvento(evento))
      return {}
    }),
})
