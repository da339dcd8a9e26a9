/*
 * Clears guarnicaoReduzida through revogar, which refuses once the mission is no longer planned.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDaEscolta } from './acao'
import { revogar } from './revogar'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, contexto) {
    await revogar(contexto, escoltaId, () => ({ guarnicaoReduzida: null }))
    return {}
  },
})
