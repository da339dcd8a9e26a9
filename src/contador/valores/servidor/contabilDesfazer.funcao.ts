/*
 * Turns a published lot into a request to undo it and leaves that request waiting for the
 * administrator. Inside one transaction it reads the original, derives the request, runs the plan
 * a publication also goes through and hands it to pedirAprovacao; nothing here changes the
 * published values.
 */
import { recusa } from '@nuvem/comum/erros'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { ehContadorResponsavel } from '../../direitos'
import { funcaoDaCentral } from '../../servidor/funcaoDaCentral'
import { MINIMO_DO_MOTIVO, pedidoDeDesfazer } from '../lote'
import type { LoteDoContador } from '../tipos'
import { caminhoDoLote, lerLote } from './lotes'
import { pedirAprovacao, planoSemImpedimentos } from './publicar'

export default funcaoDaCentral({
  entrada: z.object({ loteId: umId, justificativa: z.string().trim().max(2_000) }),
  quem: ehContadorResponsavel,
  executar: ({ loteId, justificativa }, contexto) =>
    contexto.banco.transacao(async t => {
      const { ator } = contexto
      if (justificativa.length < MINIMO_DO_MOTIVO)
        throw recusa(`Explique por que desfazer (pelo menos ${MINIMO_DO_MOTIVO} letras).`)
      const original = await lerLote(t, contexto, loteId)
      if (original.origem === 'desfazer') throw recusa('Um desfazer não se desfaz: publique o valor de novo.')
      const pedido = { ...pedidoDeDesfazer(original, ator.uid), justificativa }
      await planoSemImpedimentos(t, ator.orgId, pedido)
      const anterior = await t.ler<LoteDoContador>(caminhoDoLote(ator.orgId, pedido.id))
      // A request already waiting is left as it is, so repeating the call returns the same id
      // without asking again.
      if (anterior?.situacao !== 'aguardando_aprovacao') pedirAprovacao(t, ator, pedido)
      return { loteId: pedido.id }
    }),
})
