/*
 * Sets the archive date on an envelope, cancelling it first if it is still running. The state is
 * judged on the copy that `naMesa` hands over, and the cancellation, the date and the history
 * entry are all made on that copy.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { situacaoAtual } from '../../envelope/situacao'
import { acaoDaAssinatura } from '../acao'
import { naMesa } from '../naMesa'
import { cancelarNaMesa, umMotivo } from './cancelamento'

export default acaoDaAssinatura({
  entrada: z.object({ motivo: umMotivo.nullable() }),
  async executar({ motivo }, { contexto, ambiente, envelope, autor }) {
    await naMesa(contexto.banco, ambiente, envelope.id, async mesa => {
      if (mesa.envelope.arquivadoEm) return
      // O que todos já assinaram não se perde: arquiva-se, e a selagem termina.
      const emCurso = situacaoAtual(mesa.envelope, mesa.agora) === 'em_curso'
      // The schema lets `motivo` be null because only a running document needs one; this check is
      // what makes `motivo!` hold below.
      if (emCurso && !motivo)
        throw recusa('Arquivar cancela este documento, que ainda está em curso: escreva o motivo.')
      if (emCurso) await cancelarNaMesa(contexto, ambiente, mesa, motivo!, autor)
      mesa.envelope.arquivadoEm = mesa.agora
      mesa.anotar({ tipo: 'arquivado', autor })
    })
    return { ok: true }
  },
})
