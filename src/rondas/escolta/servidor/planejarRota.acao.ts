/*
 * Hands the mission id to tracarRotaDaMissao and returns its message; an error there reaches the
 * caller.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { acaoDaEscolta } from './acao'
import { tracarRotaDaMissao } from './tracarRota'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  executar: async ({ escoltaId }, contexto) => ({ ok: true, mensagem: await tracarRotaDaMissao(contexto, escoltaId) }),
})
