/*
 * Closes an alert with a trimmed reason of 3 to 500 characters; repeating it changes nothing and
 * still succeeds.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDaEscolta } from './acao'
import { encerrarAlerta } from './alertas'

export default acaoDaEscolta({
  entrada: z.object({ alertaId: umId, motivo: z.string().trim().min(3).max(500) }),
  async executar({ alertaId, motivo }, { banco, ator }) {
    await banco.transacao(t => encerrarAlerta(t, ator, alertaId, motivo, new Date()))
    return {}
  },
})
