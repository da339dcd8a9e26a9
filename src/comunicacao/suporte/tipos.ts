import type { AnexoDoSuporte } from '../contratos'

export type SituacaoDoPedido = 'novo' | 'em-atendimento' | 'aguardando-cliente' | 'resolvido'

/** Coleção `/pedidos_de_suporte`, a mesma para todos os ambientes. `orgId` e `autorUid` nunca mudam. */
export interface PedidoDeSuporte {
  id: string
  orgId: string
  autorUid: string
  autorNome: string
  numero: number
  assunto: string
  categoria: string
  /** "parou": a operação da empresa está parada. */
  urgencia: string
  situacao: SituacaoDoPedido
  resolvidoEm?: string | null
  ultimaMensagemEm: string
  naoLidoPeloCliente: boolean
}

/** Coleção `/suporte_mensagens`. */
export interface MensagemDoSuporte {
  id: string
  pedidoId: string
  /** Os do pedido: são eles que dizem quem a lê. */
  orgId: string
  autorUid: string
  /** "tarvo" é a equipe da plataforma. */
  lado: 'empresa' | 'tarvo'
  deNome: string
  texto: string
  anexos: AnexoDoSuporte[]
  em: string
}
