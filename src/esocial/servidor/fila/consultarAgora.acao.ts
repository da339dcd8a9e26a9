/*
 * Brings forward the consultation of a batch that is still waiting for its result. It clears the
 * scheduled time, calls the queue and leaves a note, while the consultation itself happens in the
 * queue.
 */
import { z } from 'zod'
import { RecusaDoEsocial } from '@/cadastro/esocial/pendencia'
import { acaoDoEsocial } from '@/cadastro/esocial/servidor/acao'
import { umId } from '@/data/servidor/umId'
import { conferirLimites } from '@/sessao/servidor/limites'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { naMesa } from '../../eventos/servidor/mesa'
import type { LoteEsocial } from '../../tipos'
import { mudarLote } from './desfechos'

/** O lote que já teve resposta fica como está. */
export default acaoDoEsocial({
  entrada: z.object({ loteId: umId }),
  executar: ({ loteId }, contexto) =>
    naMesa(contexto, async mesa => {
      const lote = await mesa.ler<LoteEsocial>(COLECOES_DO_ESOCIAL.lotes, loteId)
      if (!lote) throw new RecusaDoEsocial('Este lote não existe mais.')
      // The input has just loteId, so the dispatcher had no company to check; the limits can be
      // checked once the batch is read.
      await conferirLimites(contexto, { empresa: lote.empresaId })
      if (lote.situacao !== 'enviado') return {}
      mudarLote(mesa, loteId, { proximaConsultaEm: null })
      mesa.chamarAFila()
      mesa.anotar('consultar', lote.empresaId, `Lote ${lote.protocolo}`)
      return {}
    }),
})
