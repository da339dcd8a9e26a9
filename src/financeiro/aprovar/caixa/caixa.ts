/*
 * Defines the request types, what may be done with each one, and the shape of a waiting request.
 * The keys of rotulosDosTipos form TipoDeAprovacao, and capacidadesDaCaixa must have an entry for
 * each key, so a new type does not compile until its capabilities are chosen. The row, the single
 * decision and the batch all read that table, and conferirVersaoDoPedido stops a decision taken
 * from a list that has gone stale.
 */
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'

export const rotulosDosTipos = Object.freeze({
  pagamento: 'Pagamento',
  compra: 'Pedido de compra',
  'requisicao-almox': 'Requisição do almoxarifado',
  'rota-visita': 'Encerramento de rota',
  beneficio: 'Compra de benefício (VT/VR/VA)',
  faturamento: 'Faturamento',
  'despesa-campo': 'Despesa do campo',
  'pix-prestador': 'Troca de PIX ou telefone',
  'pedido-folha': 'Pedido da folha',
})

export type TipoDeAprovacao = keyof typeof rotulosDosTipos
export type Decisao = 'aprovar' | 'recusar'

/**
 * porQueAbrir is shown on the row and is also the refusal text in decidirPedido when the decision
 * is not allowed here.
 */
interface Capacidade extends Record<Decisao | 'emLote', boolean> {
  porQueAbrir?: string
  decideNoPainel?: boolean
}

const AQUI: Capacidade = { aprovar: true, recusar: true, emLote: true }
const fora = (porQueAbrir: string): Capacidade => ({ aprovar: false, recusar: false, emLote: false, porQueAbrir })

/**
 * A type allowed to decide here also needs a handler in NO_SERVIDOR, or decidirPedido turns it
 * away. The freeze is shallow, and AQUI is one object shared by three types, so changing a field
 * on it would change all three.
 */
export const capacidadesDaCaixa: Readonly<Record<TipoDeAprovacao, Capacidade>> = Object.freeze({
  pagamento: AQUI,
  compra: AQUI,
  'requisicao-almox': AQUI,
  'rota-visita': { ...AQUI, emLote: false },
  beneficio: {
    ...fora(
      'Decide-se no painel ao lado, com a mesma conferência do DP: as travas, os avisos com "ciente" e o que muda se aprovar agora. Não entra em lote.',
    ),
    decideNoPainel: true,
  },
  faturamento: fora('Decide-se no faturamento: aprovar e executar a nota ou o cancelamento acontecem juntos.'),
  'despesa-campo': fora('Decide-se no Contas a Pagar: aprovar gera a despesa com categoria e vencimento.'),
  'pix-prestador': fora(
    'Decide-se na ficha: compare a foto do pedido com o retrato do cadastro antes de trocar o PIX.',
  ),
  'pedido-folha': fora('Decide-se na Prévia da Folha: confirmar o pedido lança as contas a pagar.'),
})

export interface Anexo {
  nome: string
  url: string
}

/** O que se pede: igual na caixa e no histórico. */
export interface ResumoDoPedido {
  tipo: TipoDeAprovacao
  alvoId: string
  titulo: string
  detalhe: string
  contraparte: string
  solicitanteNome: string
  empresaId: string
  /**
   * Null means there is no amount, which differs from 0: valorDoPedido gives blank text for null
   * but formats 0.
   */
  valorCentavos: number | null
}

/** Coleção `aprovacoes`, que o servidor mantém: só existe enquanto o pedido espera. */
export interface PedidoNaCaixa extends ResumoDoPedido {
  id: string
  vence: Dia | null
  desde: string
  /** Ninguém tem a alçada, e o pedido foi para os Admins. */
  semAprovador: boolean
  versao: string
  aprovadores: string[]
  /** A tela da área, já no pedido. */
  endereco: string
  anexos: Anexo[]
}

export const idNaCaixa = (tipo: TipoDeAprovacao, alvoId: string): string => `${tipo}__${alvoId}`

export const valorDoPedido = ({ valorCentavos }: Pick<ResumoDoPedido, 'valorCentavos'>): string =>
  valorCentavos === null ? '' : formatarCentavos(valorCentavos)

export const PEDIDO_MUDOU =
  'O pedido mudou depois que você abriu a lista (valor, descrição ou quem pediu). Confira de novo antes de decidir.'

type ComVersao = Pick<PedidoNaCaixa, 'versao'>

export function conferirVersaoDoPedido(listado: ComVersao, deAgora: ComVersao | null | undefined): string | null {
  if (!deAgora) return 'Este pedido já não espera decisão — alguém decidiu ou ele mudou de etapa.'
  // Versions are compared for equality only, so any difference stops the decision; null lets it go
  // ahead.
  return deAgora.versao === listado.versao ? null : PEDIDO_MUDOU
}
