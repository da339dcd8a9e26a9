/*
 * Completes the request with the stored records and the month closings, then evaluates the people
 * in slices and joins the results into one preview.
 */
import { lerNaPagina } from '@/data/leituras/umaVez'
import { type Acompanhamento, emFatias } from '@/data/trabalho/emFatias'
import { lerRegistrosCom, type RegistrosDoPonto } from '@/escalas/batidas/registrosDoPonto'
import { lerFolhasFechadas } from '../leituras'
import { avaliadorDoLote, juntarAvaliados, type PedidoDaPrevia, type PreviaDoLote } from './previaDoLote'

/** A prévia, com as batidas, as ausências e os fechamentos como estão agora. */
export async function conferirLote(
  pedido: Omit<PedidoDaPrevia, keyof RegistrosDoPonto | 'folhaFechada'>,
  acompanhamento?: Acompanhamento,
): Promise<PreviaDoLote> {
  const { funcionarios } = pedido
  // Both reads run together, and a failure in either rejects the whole check. A single person
  // narrows the records read to that id; any other number reads without one.
  const [registros, folhaFechada] = await Promise.all([
    lerRegistrosCom(lerNaPagina, pedido, funcionarios.length === 1 ? funcionarios[0]!.id : undefined),
    lerFolhasFechadas(pedido, funcionarios),
  ])
  const avaliar = avaliadorDoLote({ ...pedido, ...registros, folhaFechada })
  return juntarAvaliados(await emFatias(funcionarios, avaliar, acompanhamento))
}
