/*
 * Plays the part of the office computer when the connector state is marked as a rehearsal. A queue
 * item becoming pending wakes it, and it then takes requests and reports invented successes until
 * none is left.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Desfecho, PedidoAoPrograma } from '../protocolo'
import type { EstadoDoConector, ItemDeSaidaDoConector } from '../tipos'
import { contarDesfecho, proximoPedido } from './fila'
import { lugarDe } from './lugares'

type Contado = Omit<Desfecho, 'id' | 'estado'>

const linkDeEnsaio = (nome: string) => `https://ensaio.invalid/grupo/${encodeURIComponent(nome)}`

function fazerDeConta(id: string, pedido: PedidoAoPrograma): Contado {
  if (pedido.fazer === 'criar-grupo')
    return {
      jid: `ensaio-${id}@grupo`,
      link: linkDeEnsaio(id),
      ...(pedido.reserva && { reserva: { estado: 'ok' } }),
    }
  return pedido.fazer === 'renovar-link' ? { link: linkDeEnsaio(`${pedido.grupo}-${id}`) } : {}
}

/** Na demonstração não há computador nem número: o servidor faz de conta que mandou, e as mensagens dizem "ensaio". */
export default gatilho<ItemDeSaidaDoConector>({
  colecao: 'wa_qr_fila',
  // Fires only on the change into pending, so other edits to an already pending item do not start
  // it again.
  quando: ({ antes, depois }) => depois?.estado === 'pendente' && antes?.estado !== 'pendente',
  async executar({ ambiente }, meios) {
    const conector = await meios.banco.ler<EstadoDoConector>(lugarDe(ambiente, 'wa_qr_estado'))
    if (!conector?.ensaio) return
    // Reporting an outcome can queue more work, such as invitations once a group gains its link,
    // so it asks again until nothing comes back.
    for (;;) {
      const tomado = await proximoPedido(meios, ambiente, { ensaio: true })
      if (!tomado) return
      const { id, ...pedido } = tomado
      await contarDesfecho(meios, ambiente, { id, estado: 'enviado', ...fazerDeConta(id, pedido) }, { ensaio: true })
    }
  },
})
