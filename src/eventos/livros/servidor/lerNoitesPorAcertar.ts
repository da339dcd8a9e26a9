/*
 * Gathers what still keeps a range of months from closing: nights still open, nights without an
 * invoice and attendances without a value. It reads the nights first, then the invoices and
 * diárias around them, and turns each pending item into a line of text. What `mostra` refuses is
 * still listed, but with its details withheld.
 */
import { CAMPO_ID } from '@nuvem/comum/consulta'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { noiteSeCobra } from '../../faturas/fatura'
import { noitesPorCobrar } from '../../faturas/servidor/noitesPorCobrar'
import { temValorCorrigido } from '../../pagamentoDaPresenca'
import type { EventoEmLista } from '../../tipos'
import type { DiariaDeEvento, FaturaDeEvento, PresencaDeEvento } from '../../tiposDaNoite'
import { comoSeDizANoite, NADA_POR_ACERTAR, type NoitesPorAcertar } from '../noitesPorAcertar'

/** As noites destes meses, do ambiente inteiro: o mês fecha para todos. Das que `mostra` recusa, não se diz a casa nem a pessoa. */
export async function lerNoitesPorAcertar(
  leitor: Pick<Banco | Transacao, 'buscar'>,
  orgId: string,
  { de, ate }: { de: Mes; ate: Mes },
  mostra: (noite: EventoEmLista) => boolean = () => true,
): Promise<NoitesPorAcertar> {
  const raiz = `orgs/${orgId}`
  // Shared by the nights and the diárias. From 2026-10 to 2026-11 it spans 2026-10-01 to
  // 2026-11-30, both included.
  const nosMeses: [string, '>=' | '<=', string][] = [
    ['data', '>=', `${de}-01`],
    ['data', '<=', ultimoDiaDoMes(ate)],
  ]
  const noites = await leitor.buscar<EventoEmLista>(`${raiz}/eventos_em_lista`, { filtros: nosMeses })
  if (!noites.length) return NADA_POR_ACERTAR
  // Only nights ready to be charged enter this map, and the lookups marked with `!` below depend
  // on that.
  const fechadas = mapaPorId(noites.filter(noiteSeCobra))
  // There is no upper bound: an invoice whose period ends after these months may still cover a
  // night within them.
  const faturas = await leitor.buscar<FaturaDeEvento>(`${raiz}/eventos_faturas`, {
    filtros: [['periodoAte', '>=', `${de}-01`]],
  })
  const diarias = await leitor.buscar<DiariaDeEvento>(`${raiz}/eventos_diarias`, { filtros: nosMeses })
  // A missing value counts as zero. The full attendance is then needed to tell a zero set by
  // correction from one nobody filled in.
  const aZero = diarias.filter(({ eventoId, diariaCentavos }) => !diariaCentavos && fechadas.has(eventoId))
  const presencas = aZero.length
    ? await leitor.buscar<PresencaDeEvento>(`${raiz}/eventos_presencas`, {
        filtros: [[CAMPO_ID, 'in', aZero.map(({ id }) => id)]],
      })
    : []
  const dizer = (noite: EventoEmLista) => (mostra(noite) ? comoSeDizANoite(noite) : 'noite de outra casa')
  const dizerADiaria = ({ eventoId, prestadorNome }: PresencaDeEvento) => {
    const noite = fechadas.get(eventoId)!
    return mostra(noite) ? `${prestadorNome} (${comoSeDizANoite(noite)})` : dizer(noite)
  }
  return {
    abertas: noites.filter(noite => noite.status !== 'Cancelado' && !noiteSeCobra(noite)).map(dizer),
    semFatura: (await noitesPorCobrar(leitor, raiz, noites, faturas)).map(({ id }) => dizer(fechadas.get(id)!)),
    semDiaria: presencas.filter(presenca => !temValorCorrigido(presenca)).map(dizerADiaria),
  }
}
