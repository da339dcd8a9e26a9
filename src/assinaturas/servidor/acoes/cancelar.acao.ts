/*
 * Cancels a running envelope with a mandatory reason, leaving the writing to `cancelarNaMesa`.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'
import { cancelarNaMesa, umMotivo } from './cancelamento'

export default acaoDaAssinatura({
  entrada: z.object({ motivo: umMotivo }),
  async executar({ motivo }, { contexto, ambiente, envelope, autor }) {
    await naMesa(contexto.banco, ambiente, envelope.id, async mesa => {
      // Judged inside `naMesa`, since the document may have ended after the request's copy was
      // read.
      if (situacaoAtual(mesa.envelope, mesa.agora) !== 'em_curso')
        throw recusa('Este documento já não está em curso: não há o que cancelar.')
      await cancelarNaMesa(contexto, ambiente, mesa, motivo, autor)
    })
    return { ok: true }
  },
})
