/*
 * Turns raw request records into what the queue shows: labels, deadline wording, views, order and
 * period numbers. Records enter through lerPedidosDoPortal, which drops those without id, type or
 * state and fills in missing fields. situacaoDoPrazo feeds both the deadline text and the overdue
 * view, so the two agree on what is late. Nothing here keeps state: today and the user's uid come
 * in as arguments.
 */
import type { Dia } from '@/data/calendario/dias'
import { diasUteisEntre } from '@/data/calendario/diasUteis'
import { paraMs } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { EstadoDoPedidoDoPortal, PedidoDoPortal, TipoDePedidoDoPortal } from './tipos'

export const ESTADOS_NA_FILA: Readonly<Record<EstadoDoPedidoDoPortal, { rotulo: string; tom: Tom }>> = {
  enviado: { rotulo: 'Novo', tom: 'info' },
  recebido: { rotulo: 'Recebido', tom: 'neutro' },
  em_analise: { rotulo: 'Em análise', tom: 'aCaminho' },
  devolvido: { rotulo: 'Espera a pessoa', tom: 'atencao' },
  resolvido: { rotulo: 'Respondido', tom: 'ok' },
  recusado: { rotulo: 'Não atendido', tom: 'grave' },
  cancelado: { rotulo: 'Cancelado', tom: 'neutro' },
}

/** As palavras para quem pediu. */
export const ESTADOS_NO_PORTAL: Readonly<Record<EstadoDoPedidoDoPortal, string>> = {
  enviado: 'Enviado',
  recebido: 'Recebido pela empresa',
  em_analise: 'Em análise',
  devolvido: 'Falta você responder',
  resolvido: 'Respondido',
  recusado: 'Não atendido',
  cancelado: 'Cancelado por você',
}

type ComPrazo = Pick<PedidoDoPortal, 'estado' | 'aberto' | 'prazoEm'>

export type SituacaoDoPrazo = 'vencido' | 'hoje' | 'no-prazo' | 'sem-prazo'

/**
 * Deadline and today are compared as they stand, so both must come in the same sortable day form.
 * The deadline day itself is still in time; 'vencido' starts the day after. A closed request has
 * no deadline, whatever its prazoEm says.
 */
export function situacaoDoPrazo({ aberto, prazoEm }: ComPrazo, hoje: Dia): SituacaoDoPrazo {
  if (!aberto || !prazoEm) return 'sem-prazo'
  return prazoEm < hoje ? 'vencido' : prazoEm === hoje ? 'hoje' : 'no-prazo'
}

/**
 * A returned request is settled before the deadline is looked at, so it reads as stopped even when
 * its day has passed. An empty text means there is nothing to show, and the screens test for it.
 */
export function rotuloDoPrazo(pedido: ComPrazo, hoje: Dia): { texto: string; tom: 'grave' | 'atencao' | 'neutro' } {
  if (pedido.estado === 'devolvido') return { texto: 'Parado: espera a pessoa', tom: 'neutro' }
  const situacao = situacaoDoPrazo(pedido, hoje)
  if (situacao === 'sem-prazo') return { texto: '', tom: 'neutro' }
  const data = diaBr(pedido.prazoEm)
  if (situacao === 'vencido') return { texto: `Venceu em ${data}`, tom: 'grave' }
  if (situacao === 'hoje') return { texto: 'Vence hoje', tom: 'atencao' }
  // The non-null mark holds because a missing deadline has already left as 'sem-prazo'.
  const dias = diasUteisEntre(hoje, pedido.prazoEm!)
  return { texto: `${data} · ${pluralizar(dias, 'dia útil', 'dias úteis')}`, tom: 'neutro' }
}

export const VISOES_DA_FILA = [
  { id: 'abertos', rotulo: 'Em aberto' },
  { id: 'novos', rotulo: 'Novos' },
  { id: 'vencidos', rotulo: 'Vencidos' },
  { id: 'meus', rotulo: 'Comigo' },
  { id: 'respondidos', rotulo: 'Encerrados' },
] as const
export type VisaoDaFila = (typeof VISOES_DA_FILA)[number]['id']

export function pedidoNaVisao(pedido: PedidoDoPortal, visao: VisaoDaFila, hoje: Dia, uid: string | null): boolean {
  // Closed requests belong to this view alone, so these two tests must come before the ones below,
  // which take an open request for granted.
  if (visao === 'respondidos') return !pedido.aberto
  if (!pedido.aberto) return false
  if (visao === 'novos') return pedido.estado === 'enviado'
  // O que espera pela pessoa não está atrasado.
  if (visao === 'vencidos') return pedido.estado !== 'devolvido' && situacaoDoPrazo(pedido, hoje) === 'vencido'
  // Without a uid 'meus' matches nothing, not even a request that has nobody in charge.
  return visao === 'abertos' || (!!uid && pedido.responsavelUid === uid)
}

/**
 * These stand in for a deadline in the sort key: as text, '0000' lands before a deadline that
 * begins with a usual year, and '9999' after it. Urgency is tested first, so an urgent request
 * stays on top even while returned. Ties fall to criadoEm, oldest first.
 */
const PRIMEIRO = '0000'
const ULTIMO = '9999'
/** Primeiro o urgente, depois o que vence antes; o que espera pela pessoa, no fim. */
const posicao = ({ urgente, estado, prazoEm, criadoEm }: PedidoDoPortal): string =>
  `${urgente ? PRIMEIRO : estado === 'devolvido' ? ULTIMO : prazoEm || ULTIMO}|${criadoEm}`

export function ordenarPedidosDoPortal(pedidos: readonly PedidoDoPortal[]): PedidoDoPortal[] {
  const porTexto = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)
  const abertos = pedidos.filter(({ aberto }) => aberto).sort((a, b) => porTexto(posicao(a), posicao(b)))
  // The arguments are swapped to put the latest decision first; a request without a decision date
  // goes by its creation.
  const fechados = pedidos
    .filter(({ aberto }) => !aberto)
    .sort((a, b) => porTexto(b.decididoEm ?? b.criadoEm, a.decididoEm ?? a.criadoEm))
  return [...abertos, ...fechados]
}

/** Os registros que têm o que a fila precisa. */
export const lerPedidosDoPortal = (documentos: readonly Partial<PedidoDoPortal>[]): PedidoDoPortal[] =>
  documentos.flatMap(documento =>
    documento.id && documento.tipo && documento.estado
      ? [
          {
            funcionarioId: '',
            funcionarioNome: 'Colaborador',
            aberto: false,
            urgente: false,
            dados: {},
            protocolo: '',
            criadoEm: '',
            reaberturas: 0,
            linha: [],
            anexos: [],
            ...documento,
          } as PedidoDoPortal,
        ]
      : [],
  )

export interface EstatisticasDosPedidos {
  respondidos: number
  recusados: number
  reabertos: number
  medianaHoras: number | null
  maisPedido: { tipo: TipoDePedidoDoPortal; quantos: number } | null
}

const MS_POR_HORA = 3_600_000

export function estatisticasDosPedidos(pedidos: readonly PedidoDoPortal[]): EstatisticasDosPedidos {
  const respondidos = pedidos.filter(({ estado }) => estado === 'resolvido' || estado === 'recusado')
  const horas = respondidos
    .flatMap(({ criadoEm, decididoEm }) => {
      // A request with an unreadable date, or decided before it was created, gives no hours but
      // still counts as answered.
      const de = paraMs(criadoEm)
      const ate = paraMs(decididoEm)
      return de === null || ate === null || ate < de ? [] : [(ate - de) / MS_POR_HORA]
    })
    .sort((a, b) => a - b)
  const porTipo = new Map<TipoDePedidoDoPortal, number>()
  for (const { tipo } of pedidos) porTipo.set(tipo, (porTipo.get(tipo) ?? 0) + 1)
  // On a tie the type met first stays, since >= keeps the current leader.
  const maisPedido = [...porTipo].reduce<[TipoDePedidoDoPortal, number] | null>(
    (maior, este) => (maior && maior[1] >= este[1] ? maior : este),
    null,
  )
  // The median is the lower middle value, not an average: hours 2, 5, 9 and 30 give index floor(3
  // / 2) = 1, so 5. An empty list gives index -1, which reads undefined and becomes null.
  return {
    respondidos: respondidos.length,
    recusados: respondidos.filter(({ estado }) => estado === 'recusado').length,
    reabertos: pedidos.filter(({ reaberturas }) => reaberturas > 0).length,
    medianaHoras: horas[Math.floor((horas.length - 1) / 2)] ?? null,
    maisPedido: maisPedido && { tipo: maisPedido[0], quantos: maisPedido[1] },
  }
}
