/*
 * Cancels a mission that is still planned, storing the time and reason on it and leaving an audit
 * entry.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { abrirEscolta, mudarEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId, motivo: z.string().trim().min(3).max(500) }),
  async executar({ escoltaId, motivo }, { banco, ator }) {
    await banco.transacao(async t => {
      const escolta = await abrirEscolta(t, ator, escoltaId, 'central')
      // Tested on the mission read in this transaction. Cancelling twice is refused too, as the
      // status is then `cancelada`.
      recusarSe(escolta.status !== 'planejada' && 'Só se cancela uma missão que ainda não saiu.')
      const mudancas = { status: 'cancelada', canceladaEm: agoraEmISO(), motivoCancelamento: motivo }
      mudarEscolta(t, ator, escolta, mudancas)
    })
    return {}
  },
})
