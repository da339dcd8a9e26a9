/*
 * Reminds the people whose turn it is and whom the system can reach, judging by the envelope as it
 * came with the request.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { entregaOSistema, quemEstaNaVez, situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { lembrar } from '../entregarLinks'

const HA_POUCO_MS = 4 * 3_600_000

export default acaoDaAssinatura({
  entrada: z.object({ seDevido: z.boolean().optional() }),
  async executar({ seDevido }, { contexto, ambiente, envelope }) {
    const agora = Date.now()
    if (situacaoAtual(envelope, new Date(agora).toISOString()) !== 'em_curso')
      throw recusa('Este documento já não está em curso: ninguém precisa ser lembrado.')
    const alcancaveis = quemEstaNaVez(envelope).filter(pessoa => entregaOSistema(pessoa.canalDoLink))
    if (!alcancaveis.length)
      throw recusa('Quem falta responder não recebe o link pelo sistema: copie o link e mande você.')
    // With `seDevido`, a last contact 3 hours ago is skipped and one 5 hours ago is due. The
    // negated comparison matters: a missing date parses to NaN, and that person counts as due.
    const devidos = alcancaveis.filter(({ lembradoEm, enviadoEm = '' }) => {
      const ultimo = Date.parse(lembradoEm ?? enviadoEm)
      return !seDevido || !(agora - ultimo < HA_POUCO_MS)
    })
    const { lembrados, falhas } = await lembrar(contexto, ambiente, envelope, devidos, `${agora}`)
    // One reminder delivered is enough for success.
    if (falhas.length && !lembrados) throw recusa(`O lembrete não saiu. ${falhas.join(' ')}`)
    return { lembrados }
  },
})
