/*
 * Publishes a draft lot, or sends it to the administrator when its plan asks for that. The
 * decision and the lot's writes share one transaction; the values reach the records afterwards,
 * through aplicarValores.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { ehContadorResponsavel } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { aplicarValores } from '../../trava/servidor/aplicarValores'
import { lerLote } from './lotes'
import { pedirAprovacao, planoSemImpedimentos, publicar } from './publicar'

export default funcaoDaCentral({
  entrada: z.object({ loteId: umId, justificativa: z.string().trim().max(2_000).nullish() }),
  quem: ehContadorResponsavel,
  async executar({ loteId, justificativa }, contexto) {
    const { banco, ator } = contexto
    const { situacao, desdeSeq } = await banco.transacao(async t => {
      const guardado = await lerLote(t, contexto, loteId)
      // O pedido repetido, de quem não recebeu a primeira resposta, ouve a mesma.
      if (guardado.situacao === 'publicado' || guardado.situacao === 'aguardando_aprovacao')
        return { situacao: guardado.situacao }
      if (guardado.situacao === 'desfeito') throw recusa('Este lote foi desfeito: comece outro rascunho.')
      // A blank justification is falsy, so the one saved with the draft stands.
      const lote = { ...guardado, justificativa: justificativa || guardado.justificativa, enviadoPorUid: ator.uid }
      const plano = await planoSemImpedimentos(t, ator.orgId, lote)
      if (plano.esperaOAdministrador) {
        pedirAprovacao(t, ator, lote)
        return { situacao: 'aguardando_aprovacao' as const }
      }
      await publicar(t, ator, plano)
      return { situacao: 'publicado' as const, desdeSeq: plano.marca.sequencia }
    })
    // Runs after the transaction ends, so it works on values already stored. desdeSeq is the
    // sequence before this lot: if it is 4, the new values carry 5. A repeated request for a
    // published lot applies again with desdeSeq undefined.
    if (situacao === 'publicado') await aplicarValores(banco, ator.orgId, { desdeSeq })
    return { situacao }
  },
})
