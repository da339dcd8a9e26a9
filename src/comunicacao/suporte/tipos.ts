import type { AnexoDoSuporte } from '../contratos'

/** "tarvo" é a equipe da plataforma. */
export type LadoDoSuporte = 'empresa' | 'tarvo'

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
  lado: LadoDoSuporte
  deNome: string
  texto: string
  anexos: AnexoDoSuporte[]
  em: string
}
