import { z } from 'zod'
import { acaoDaEscolta, idDeRegistro } from './acao'
import { revogar } from './revogar'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: idDeRegistro, funcionarioId: idDeRegistro }),
  async executar({ escoltaId, funcionarioId }, contexto) {
    await revogar(contexto, escoltaId, ({ liberacoes }) => ({
      liberacoes: liberacoes.filter(liberacao => liberacao.funcionarioId !== funcionarioId),
    }))
    return {}
  },
})
