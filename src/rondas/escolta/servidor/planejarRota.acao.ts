import { z } from 'zod'
import { acaoDaEscolta, idDeRegistro } from './acao'
import { tracarRotaDaMissao } from './tracarRota'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: idDeRegistro }),
  executar: async ({ escoltaId }, contexto) => ({ ok: true, mensagem: await tracarRotaDaMissao(contexto, escoltaId) }),
})
