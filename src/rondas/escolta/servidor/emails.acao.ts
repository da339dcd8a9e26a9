import { z } from 'zod'
import { type AcompanhamentoDaEscolta, caminhoDoAcompanhamento } from '../../cliente/servidor/acompanhamento'
import { abrirEscolta } from './abrirEscolta'
import { acaoDaEscolta, idDeRegistro } from './acao'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: idDeRegistro }),
  async executar({ escoltaId }, { banco, ator }) {
    await abrirEscolta(banco, ator, escoltaId, 'central')
    const guardado = await banco.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(ator.orgId, escoltaId))
    return { emails: guardado?.emails ?? [] }
  },
})
