/*
 * Removes the releases of one crew member through revogar, whichever documents they cover; if
 * there are none, the filtered list has the same content.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDaEscolta } from './acao'
import { revogar } from './revogar'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId, funcionarioId: umId }),
  async executar({ escoltaId, funcionarioId }, contexto) {
    await revogar(contexto, escoltaId, ({ liberacoes }) => ({
      liberacoes: liberacoes.filter(liberacao => liberacao.funcionarioId !== funcionarioId),
    }))
    return {}
  },
})
