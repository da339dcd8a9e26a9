/*
 * Turns an accepted request, together with the state of the batch it went into, into the sentence
 * and tone that tell what became of it. desfechoDoPedido picks the wording by situacaoDoLote and
 * hands the published case to jaPublicado, which also needs the item read from the batch.
 * foiAceito and lotesPublicadosDosPedidos come before that: they tell which requests point to a
 * batch and which of those batches are published, so a caller knows whose items to read.
 */
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import type { ItemDoRascunho, TipoDeEscopo } from '@/data/contador/valorDoContador'
import { valorPorExtenso } from '../valores/textosDoValor'
import type { LoteDoContador } from '../valores/tipos'
import { vigenciaEmTexto } from './vigenciaEmTexto'

export interface PedidoComLote {
  situacao: string
  loteId?: string | null
}

export interface Desfecho {
  frase: string
  tom: 'feito' | 'aviso' | 'neutro'
  conferir?: true
}

/**
 * The state is not enough: without a loteId there is no batch to follow, so even an 'aceita'
 * request gives false.
 */
export const foiAceito = ({ situacao, loteId }: PedidoComLote): boolean =>
  !!loteId && ['aceita', 'editada', 'resolvida', 'em_analise'].includes(situacao)

export function lotesPublicadosDosPedidos(
  pedidos: readonly PedidoComLote[],
  lotes: readonly Pick<LoteDoContador, 'id' | 'situacao'>[],
): string[] {
  const citados = new Set(pedidos.filter(foiAceito).map(({ loteId }) => loteId))
  // The sets drop repeated ids, and the sort makes the result independent of the order of both
  // lists.
  return [...new Set(lotes.filter(um => um.situacao === 'publicado' && citados.has(um.id)).map(({ id }) => id))].sort()
}

interface Entrada {
  pedido: PedidoComLote
  quem: string
  sufixo?: string
  situacaoDoLote?: string
  /** Ausente: os itens do lote não foram lidos, ou vários falam disto. Nulo: foram, e nenhum fala. */
  item?: Pick<ItemDoRascunho, 'valor' | 'unidade' | 'vigencia' | 'escopo'> | null
  deOutroContador?: boolean
  hoje: Dia
}

const NA_TELA = 'em "Publicações e impacto".'

const PARA_QUEM: Record<TipoDeEscopo, string> = {
  cnpj: 'para esta empresa',
  servico: 'só para um serviço',
  contrato: 'só para um contrato',
}

function jaPublicado(aceitou: string, { item, hoje }: Entrada): Desfecho {
  // This test must come before the next one: undefined means the item is unknown and gives a plain
  // 'feito', while !item would also catch it and ask the person to check.
  if (item === undefined)
    return {
      frase: `${aceitou} e publicou. O valor e a data desta empresa estão na publicação, ${NA_TELA}`,
      tom: 'feito',
    }
  if (!item || !ehDiaIso(item.vigencia?.inicio))
    return {
      frase: `${aceitou} e publicou, mas não achei esta informação na publicação (ou o início está ilegível) — confira ${NA_TELA}`,
      tom: 'aviso',
      conferir: true,
    }
  const { valor, unidade, vigencia, escopo } = item
  // A vigencia that ended before hoje turns the tone neutral; one that ends today is still
  // 'feito'.
  return {
    frase: `${aceitou} e publicou ${PARA_QUEM[escopo.tipo]}: ${valorPorExtenso(valor, unidade)} ${vigenciaEmTexto(vigencia)}.`,
    tom: vigencia.fim && vigencia.fim < hoje ? 'neutro' : 'feito',
  }
}

/**
 * Does not test whether the request was accepted: every branch says "aceitou", so call it just for
 * requests that pass foiAceito. With quem "Ana" and situacao 'editada' the sentence opens with
 * "Ana aceitou com outro valor".
 */
export function desfechoDoPedido(entrada: Entrada): Desfecho {
  const { pedido, quem, sufixo = '', situacaoDoLote, deOutroContador } = entrada
  const aceitou = `${quem} aceitou${pedido.situacao === 'editada' ? ' com outro valor' : ''}${sufixo}`
  const aviso = (resto: string): Desfecho => ({ frase: `${aceitou}; ${resto}`, tom: 'aviso' })
  switch (situacaoDoLote) {
    case 'publicado':
      return jaPublicado(aceitou, entrada)
    case 'desfeito':
      return { frase: `${aceitou}, publicou e depois desfez: esta mudança não vale mais nesta empresa.`, tom: 'neutro' }
    case 'aguardando_aprovacao':
      return aviso('a publicação espera o administrador do cliente aprovar — ainda não vale.')
    case 'rascunho':
    case 'validado':
      return aviso(
        `está ${deOutroContador ? 'num rascunho do escritório' : 'no seu rascunho'} — ainda não vale. Publique ${NA_TELA}`,
      )
    // Also taken when situacaoDoLote is absent, so an unread batch sends the person to check
    // instead of claiming a result.
    default:
      return aviso(`confira a publicação ${NA_TELA}`)
  }
}
