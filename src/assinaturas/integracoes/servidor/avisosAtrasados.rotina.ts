/*
 * Runs every five minutes where there are deliveries: old ones are deleted, then the waiting ones
 * get a new `chamadaEm`. That write is what wakes the delivery trigger; nothing is sent from here.
 */
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { type EntregaGuardada, lugarDas, type WebhookGuardado } from './guardados'

const DIAS_GUARDADA = 3
const POR_VEZ = 500

/** Chama de novo os que não chegaram, e esquece os antigos: os entregues, e os que ninguém recebeu em três dias. */
export default rotinaPorAmbiente({
  quando: '*/5 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'assinaturas_entregas' }],
  async executar({ ambiente }, { banco }) {
    const entregas = lugarDas(ambiente, 'entregas')
    const agora = new Date().toISOString()
    const limite = new Date(Date.now() - DIAS_GUARDADA * 86_400_000).toISOString()
    // Deleting comes first, so that expired deliveries are not called again below.
    for (const { id } of await banco.buscar(entregas, { filtros: [['criadaEm', '<', limite]], limite: POR_VEZ }))
      await banco.apagar(`${entregas}/${id}`)

    const webhooks = await banco.buscar<WebhookGuardado>(lugarDas(ambiente, 'webhooks'))
    for (const { id: webhookId, pausadoAte } of webhooks) {
      // Both are ISO dates in UTC, so comparing them as text compares them in time. A paused
      // webhook keeps its deliveries waiting.
      if (pausadoAte && pausadoAte > agora) continue
      const esperam = await banco.buscar<EntregaGuardada>(entregas, {
        filtros: [
          ['webhookId', '==', webhookId],
          ['espera', '==', true],
        ],
        ordem: [['criadaEm', 'asc']],
        limite: POR_VEZ,
      })
      for (const { id } of esperam) await banco.atualizar(`${entregas}/${id}`, { chamadaEm: agora })
    }
  },
})
