/*
 * Gives an action the event invoices and expenses as they stand at the moment of the call, read
 * once and not followed.
 */
import { hoje } from '@/data/calendario/fuso'
import { lerNaPagina } from '@/data/leituras/umaVez'
import type { PedidoDeTitulos } from '@/financeiro/periodo/buscasDoPeriodo'
import { lerAtorAtual } from '@/sessao/atual'
import { veValores } from '@/sessao/permissoes/direitos'
import { avisoDosEventos } from './avisoDosEventos'
import { lerRegistrosDosEventos } from './lerRegistrosDosEventos'
import { type TitulosDosEventos, titulosDosEventos } from './titulosDosEventos'

/** Como estão agora, para uma ação; a quem não os recebe, vazios, e com o aviso. */
export async function titulosDosEventosAgora(
  pedido: PedidoDeTitulos,
): Promise<TitulosDosEventos & { aviso: string | null }> {
  const ator = lerAtorAtual()
  // Without an actor, without the right to see values, or with records that come back null, the
  // lists are empty; the notice goes along in every case.
  const registros = ator && veValores(ator) ? await lerRegistrosDosEventos(lerNaPagina, pedido) : null
  const titulos = registros ? titulosDosEventos(registros, hoje()) : { faturas: [], despesas: [] }
  return { ...titulos, aviso: avisoDosEventos(ator) }
}
