/*
 * Answers with the nights still to be invoiced since a given day and the amounts invoiced per
 * month. It reads light night records and invoices first, drops the nights that a valid invoice
 * covers, and only then fetches full events, values and attendances for the rest. Nights the same
 * client has already paid for are removed at the end.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { nomeDoEvento } from '@/eventos/agenda/alertas'
import { indexarPresencasPorEvento, numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { juntarValoresDoEvento } from '@/eventos/noite/valores'
import type { Evento, EventoEmLista, ValoresDoEvento } from '@/eventos/tipos'
import { veValores } from '@/sessao/permissoes/direitos'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { FaturaDeEvento, PresencaDeEvento } from '../../tipos'
import { type EventosAFaturar, faturadoPorMes } from '../eventosAFaturar'
import { noiteSeCobra, noitesJaPagas } from '../fatura'

/** O faturamento olha dois anos: daqui sai a conta, e não as noites deles. */
export default funcao({
  entrada: z.object({ desde: z.iso.date(), empresaId: z.string().max(128).nullable() }),
  quem: veValores,
  async executar({ desde, empresaId }, { banco, ator }): Promise<EventosAFaturar> {
    const raiz = `orgs/${ator.orgId}`
    const [noites, faturas] = await Promise.all([
      banco.buscar<EventoEmLista>(`${raiz}/eventos_em_lista`, {
        filtros: [['data', '>=', desde], ...limitesDaPessoa('eventos_em_lista', ator)],
      }),
      banco.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, {
        filtros: [['periodoAte', '>=', desde], ...limitesDaPessoa('eventos_faturas', ator)],
      }),
    ])
    // The company narrows the monthly totals only. The steps below use the invoices of every
    // company, since a night billed by another one is still billed.
    const faturado = faturadoPorMes(faturas.filter(({ emissor }) => !empresaId || emissor.id === empresaId))
    // A cancelled invoice frees its nights to be charged again.
    const cobradas = new Set(faturas.flatMap(({ status, eventoIds }) => (status === 'cancelada' ? [] : eventoIds)))
    const ids = noites.filter(noite => noiteSeCobra(noite) && !cobradas.has(noite.id)).map(({ id }) => id)
    // Without candidates there is nothing to fetch, and the `in` filters below never receive an
    // empty list.
    if (!ids.length) return { pendentes: [], faturadoPorMes: faturado }
    const deles = (campo: string) => ({ filtros: [[campo, 'in', ids] as [string, 'in', string[]]] })
    const [eventos, valores, presencas] = await Promise.all([
      banco.buscar<Evento>(`${raiz}/eventos`, deles(CAMPO_ID)),
      banco.buscar<ValoresDoEvento>(`${raiz}/eventos_valores`, deles(CAMPO_ID)),
      banco.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, deles('eventoId')),
    ])
    const dinheiro = mapaPorId(valores)
    const indice = indexarPresencasPorEvento(presencas)
    // Values live in their own collection and must be joined to the event before its revenue is
    // computed. Nights worth zero or less are dropped.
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
    // Three answers: the current revenue of a night to be charged, 0 for one that was read but is
    // not in that list, and null for one outside what was read, whose value is unknown here.
    const valorDe = (id: string) => deAgora.get(id)?.valorCentavos ?? (lidas.has(id) ? 0 : null)
    const jaPagas = noitesJaPagas(faturas, valorDe)
    // The client has to match: if the night passed to another client after being paid, it stays
    // pending for the new one.
    const pendentes = porCobrar.filter(({ id, clienteId }) => jaPagas.get(id)?.clienteId !== clienteId)
    return { pendentes, faturadoPorMes: faturado }
  },
})
