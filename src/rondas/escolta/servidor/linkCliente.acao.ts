/*
 * Checks that the caller may open the mission, creates a token bound to it for DIAS_DO_LINK and
 * returns the public address.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { DIAS_DO_LINK, destinoDaEscolta, enderecoDaEscolta } from '../../cliente/servidor/acompanhamento'
import { abrirEscolta } from './abrirEscolta'
import { acaoDaEscolta } from './acao'

export default acaoDaEscolta({
  entrada: z.object({ escoltaId: umId }),
  async executar({ escoltaId }, { banco, ator, ajustes, links }) {
    // The result is dropped: the call is here to refuse before a token exists.
    await abrirEscolta(banco, ator, escoltaId, 'central')
    if (!ajustes.enderecoPublico) throw recusa('O endereço público do sistema não está configurado.')
    const token = await links.criar(destinoDaEscolta(ator.orgId, escoltaId), DIAS_DO_LINK)
    return { link: enderecoDaEscolta(ajustes.enderecoPublico, token) }
  },
})
