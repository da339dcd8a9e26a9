/*
 * Asks again for the final PDF by renewing `selagemPedidaEm`; the sealing itself is not done here.
 * Only a document in 'selando' is accepted, in the trash or not.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'

export default acaoDaAssinatura({
  entrada: z.object({}),
  naLixeira: true,
  async executar(_, { contexto, ambiente, envelope }) {
    await naMesa(contexto.banco, ambiente, envelope.id, mesa => {
      if (situacaoAtual(mesa.envelope, mesa.agora) !== 'selando') throw recusa('Este documento não espera o PDF final.')
      mesa.envelope.selagemPedidaEm = mesa.agora
    })
    return { ok: true }
  },
})
