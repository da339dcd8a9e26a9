/*
 * Takes an alert within one transaction, stamping it with the server's clock and leaving the
 * refusals to `assumirAlerta`.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDaEscolta } from './acao'
import { assumirAlerta } from './alertas'

export default acaoDaEscolta({
  entrada: z.object({ alertaId: umId }),
  async executar({ alertaId }, { banco, ator }) {
    await banco.transacao(t => assumirAlerta(t, ator, alertaId, new Date()))
    return {}
  },
})
