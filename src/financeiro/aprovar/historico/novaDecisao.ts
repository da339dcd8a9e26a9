/*
 * Builds the record of a decision, without its id, from the request, the outcome and the instant.
 */
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import type { ResumoDoPedido } from '../caixa/caixa'
import type { DecisaoDeAprovacao, Desfecho } from './tipos'

const UMA_HORA = 3_600_000

export function novaDecisao(
  pedido: ResumoDoPedido & { desde: string },
  desfecho: Desfecho & Pick<DecisaoDeAprovacao, 'canal' | 'noLugarDe'>,
  em: Date,
): Omit<DecisaoDeAprovacao, 'id'> {
  const { tipo, alvoId, titulo, detalhe, contraparte, solicitanteNome, empresaId, valorCentavos } = pedido
  // An unreadable start gives a null wait, not zero. A start later than the decision gives 0
  // instead of a negative wait.
  const desde = paraMs(pedido.desde)
  return {
    tipo,
    alvoId,
    titulo,
    detalhe,
    contraparte,
    solicitanteNome,
    empresaId,
    valorCentavos,
    ...desfecho,
    em: em.toISOString(),
    dia: diaNoFuso(em.toISOString()),
    esperaHoras: desde === null ? null : Math.max(0, +em - desde) / UMA_HORA,
  }
}
