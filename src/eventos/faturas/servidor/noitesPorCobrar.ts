/*
 * Narrows a list of nights to those that still have something to charge. Cheap checks on the list
 * and the invoices come first, so the three queries fetch only the ids that survive them. Events
 * are then joined with their values and attendance to work out the revenue, and what earlier
 * invoices already paid for is removed last, because that step needs the computed amounts.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { nomeDoEvento } from '../../agenda/alertas'
import { indexarPresencasPorEvento, numerosDoEvento } from '../../noite/contasDaNoite'
import { juntarValoresDoEvento } from '../../noite/valores'
import type { Evento, EventoEmLista, ValoresDoEvento } from '../../tipos'
import type { FaturaDeEvento, PresencaDeEvento } from '../../tiposDaNoite'
import type { EventoAFaturar } from '../eventosAFaturar'
import { noiteSeCobra, noitesJaPagas } from '../fatura'

/** Destas noites, as que cobram alguma coisa e nenhuma fatura cobrou ainda. */
export async function noitesPorCobrar(
  leitor: Pick<Banco | Transacao, 'buscar'>,
  raiz: string,
  noites: readonly EventoEmLista[],
  faturas: readonly FaturaDeEvento[],
): Promise<EventoAFaturar[]> {
  // A cancelled invoice contributes no ids, so its nights can be charged again; an invoice in
  // another status keeps its nights out.
  const cobradas = new Set(faturas.flatMap(({ status, eventoIds }) => (status === 'cancelada' ? [] : eventoIds)))
  const ids = noites.filter(noite => noiteSeCobra(noite) && !cobradas.has(noite.id)).map(({ id }) => id)
  if (!ids.length) return []
  const deles = (campo: string) => ({ filtros: [[campo, 'in', ids] as [string, 'in', string[]]] })
  const [eventos, valores, presencas] = await Promise.all([
    leitor.buscar<Evento>(`${raiz}/eventos`, deles(CAMPO_ID)),
    leitor.buscar<ValoresDoEvento>(`${raiz}/eventos_valores`, deles(CAMPO_ID)),
    leitor.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, deles('eventoId')),
  ])
  const dinheiro = mapaPorId(valores)
  const indice = indexarPresencasPorEvento(presencas)
  const porCobrar = eventos
    .map(evento => juntarValoresDoEvento(evento, dinheiro.get(evento.id)))
    .map(evento => ({
      id: evento.id,
      data: evento.data,
      clienteId: evento.clienteId ?? '',
      descricao: nomeDoEvento(evento),
      valorCentavos: numerosDoEvento(evento, indice).receita,
      comAceite: !!evento.assinaturaLocal,
    }))
    .filter(({ valorCentavos }) => valorCentavos > 0)
  const [deAgora, lidas] = [mapaPorId(porCobrar), new Set(noites.map(({ id }) => id))]
  // Three answers: the current amount when the night is chargeable to that client, 0 when it was
  // in the list but is not chargeable to them, and null when it was not in the list, so its value
  // is unknown here. A night worth 50000 that moved from client A to B gives 0 for A and 50000 for
  // B.
  const valorDe = (id: string, clienteId: string) => {
    const noite = deAgora.get(id)
    return noite?.clienteId === clienteId ? noite.valorCentavos : lidas.has(id) ? 0 : null
  }
  const jaPagas = noitesJaPagas(faturas, valorDe)
  // The client is compared too: a night paid by one client stays chargeable once it belongs to
  // another.
  return porCobrar.filter(({ id, clienteId }) => jaPagas.get(id)?.clienteId !== clienteId)
}
