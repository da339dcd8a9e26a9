import { z } from 'zod'
import { acaoDaEscolta, idDeRegistro } from './acao'
import { assumirAlerta } from './alertas'

export default acaoDaEscolta({
  entrada: z.object({ alertaId: idDeRegistro }),
  async executar({ alertaId }, { banco, ator }) {
    await banco.transacao(t => assumirAlerta(t, ator, alertaId, new Date()))
    return {}
  },
})
