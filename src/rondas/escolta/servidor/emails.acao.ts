/*
 * Returns the addresses that follow a mission, kept in a record apart from it. `abrirEscolta` is
 * called just for its check, so it must come before the read.
 */
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { type AcompanhamentoDaEscolta, caminhoDoAcompanhamento } from '../../cliente/servidor/acompanhamento'
import { abrirEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, { banco, ator }) {
    await abrirEscolta(banco, ator, escoltaId, 'central')
    const guardado = await banco.ler<AcompanhamentoDaEscolta>(caminhoDoAcompanhamento(ator.orgId, escoltaId))
    return { emails: guardado?.emails ?? [] }
  },
})
