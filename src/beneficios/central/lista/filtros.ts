/*
 * Decides which orders the list shows, in what sequence and under which heading. Filtering,
 * searching and sorting are separate functions that leave the received list untouched, so they can
 * be chained. Sorting and headings both rely on grupoDoPedido, which keeps each group together in
 * a sorted list. Today's date comes from the caller wherever a deadline matters.
 */
import type { Dia, Periodo } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { filtrarPorValores } from '@/data/ui/listas/opcoes'
import { contaTravada, pedidoEmPreparo, pedidoVivo, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { naFila } from '../../pedidos/movimento'
import { tipoDoPedido } from '../../pedidos/pedidoAvulso'
import { situacaoDoPrazo } from '../../pedidos/prazos'
import type { CabecalhoDoPedido } from '../../pedidos/tipos'

type Pedido = CabecalhoDoPedido

/** Alguém ainda tem o que fazer com ele. */
export const emAndamento = (pedido: Pedido): boolean =>
  contaTravada(pedido) || (pedidoVivo(pedido) && pedido.estado !== 'encerrado')

/**
 * The satisfies clause checks the signatures but keeps the exact keys, and FiltrosDosPedidos takes
 * its allowed highlights from them.
 */
export const DESTAQUES = {
  andamento: emAndamento,
  fila: naFila,
  prazo: (pedido, hoje) => ['perto', 'vencido'].includes(situacaoDoPrazo(pedido, hoje).situacao),
  travada: contaTravada,
  ajustados: ({ ajustes }) => ajustes > 0,
} satisfies Record<string, (pedido: Pedido, hoje: Dia) => boolean>

export interface FiltrosDosPedidos {
  empresaId?: string
  competencia?: string
  beneficio?: string
  operadora?: string
  /** Um estado, ou "fila". */
  estado?: string
  tipo?: string
  destaque?: keyof typeof DESTAQUES | null
  periodo?: Periodo | null
  marcados?: ReadonlySet<string> | null
}

function criadoEntre({ trilha }: Pedido, { de, ate }: Periodo): boolean {
  // The first trail entry stands for creation, as the last one stands for the latest movement in
  // ordenarPedidos. Both ends of the period are included.
  const dia = diaNoFuso(trilha[0]?.em)
  return de <= dia && dia <= ate
}

/**
 * All criteria must hold together. An order in the queue answers both to "fila" and to its own
 * state. The period does not hide unfinished work: with March chosen, an order from January stays
 * while it is in progress and disappears once it is closed.
 */
export const filtrarPedidos = (pedidos: readonly Pedido[], filtros: FiltrosDosPedidos, hoje: Dia): Pedido[] =>
  filtrarPorValores(pedidos, [
    ...(['empresaId', 'competencia', 'beneficio', 'operadora'] as const).map(campo => ({
      valor: filtros[campo],
      de: (pedido: Pedido) => pedido[campo],
    })),
    { valor: filtros.estado, de: pedido => (naFila(pedido) ? ['fila', pedido.estado] : pedido.estado) },
    { valor: filtros.tipo, de: tipoDoPedido },
  ]).filter(
    pedido =>
      (!filtros.destaque || DESTAQUES[filtros.destaque](pedido, hoje)) &&
      (!filtros.periodo || emAndamento(pedido) || criadoEntre(pedido, filtros.periodo)) &&
      (!filtros.marcados || filtros.marcados.has(pedido.id)),
  )

/**
 * Every word must be found within the order's own texts, or every word within one person's name.
 * The two are not mixed, so a company name plus a person's name finds nothing unless one side
 * contains both.
 */
export function buscarPedidos(
  pedidos: readonly Pedido[],
  busca: string,
  pessoas: readonly { id: string; nome: string }[],
) {
  // Splitting a blank search yields an empty piece, removed here, so the full list comes back.
  const procuradas = normalizarTexto(busca).split(/\s+/).filter(Boolean)
  if (!procuradas.length) return pedidos
  function casa(...textos: (string | undefined)[]) {
    // Joining turns undefined into an empty string, so an order without an operator number needs
    // no special case.
    const texto = normalizarTexto(textos.join(' '))
    return procuradas.every(palavra => texto.includes(palavra))
  }
  const achadas = new Set(pessoas.filter(({ nome }) => casa(nome)).map(({ id }) => id))
  return pedidos.filter(
    ({ empresaNome, operadoraNome, envio, beneficio, pessoasIds }) =>
      casa(empresaNome, operadoraNome, envio?.numeroOperadora, ROTULOS_DOS_BENEFICIOS[beneficio]) ||
      pessoasIds.some(id => achadas.has(id)),
  )
}

export const GRUPOS_DOS_PEDIDOS = {
  aprovacao: 'Aguardando aprovação',
  preparo: 'Em preparo',
  andamento: 'Aprovados, a concluir',
  fechados: 'Encerrados e cancelados',
} as const

/**
 * The first match wins, so the sequence of tests matters. A locked account keeps an order out of
 * 'fechados' even when its state is 'encerrado'.
 */
export function grupoDoPedido(pedido: Pedido): keyof typeof GRUPOS_DOS_PEDIDOS {
  if (naFila(pedido)) return 'aprovacao'
  if (pedidoEmPreparo(pedido)) return 'preparo'
  return emAndamento(pedido) ? 'andamento' : 'fechados'
}

/**
 * The key order of GRUPOS_DOS_PEDIDOS is the display order; moving a key there rearranges the
 * list.
 */
const ORDEM_DOS_GRUPOS = Object.keys(GRUPOS_DOS_PEDIDOS)

export const pelaCompetenciaEEmpresa = (a: Pedido, b: Pedido): number =>
  b.competencia.localeCompare(a.competencia) || compararTexto(a.empresaNome, b.empresaNome)

/** Pelo último movimento; na fila, quem espera há mais tempo vem primeiro. */
export function ordenarPedidos(pedidos: readonly Pedido[], desempate: (a: Pedido, b: Pedido) => number): Pedido[] {
  const lugar = (pedido: Pedido) => ORDEM_DOS_GRUPOS.indexOf(grupoDoPedido(pedido))
  function peloTempo(a: Pedido, b: Pedido): number {
    const deA = a.trilha.at(-1)?.em
    const deB = b.trilha.at(-1)?.em
    // Orders without a timestamp go after those that have one. If both lack it the result is 0 and
    // desempate decides.
    if (!deA || !deB) return Number(!deA) - Number(!deB)
    // Time is compared only within the same group, so checking the queue for one order is enough
    // for both.
    return naFila(a) ? deA.localeCompare(deB) : deB.localeCompare(deA)
  }
  return pedidos.toSorted((a, b) => lugar(a) - lugar(b) || peloTempo(a, b) || desempate(a, b))
}
