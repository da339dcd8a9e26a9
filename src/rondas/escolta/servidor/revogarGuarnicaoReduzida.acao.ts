import { z } from 'zod'
import { acaoDaEscolta, idDeRegistro } from './acao'
import { revogar } from './revogar'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: idDeRegistro }),
  async executar({ escoltaId }, contexto) {
    await revogar(contexto, escoltaId, () => ({ guarnicaoReduzida: null }))
    return {}
  },
})
