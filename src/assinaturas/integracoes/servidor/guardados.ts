import type { ChaveDeApi, Webhook } from '../../contratos'
import type { EventoDoDocumento } from '../../tipos'

/** Coleção `assinaturas_chaves`. Da chave só se guarda o resumo, com os links públicos. */
export type ChaveGuardada = Omit<ChaveDeApi, 'id'>

/** Coleção `assinaturas_webhooks`. O segredo está no cofre. */
export interface WebhookGuardado extends Omit<Webhook, 'id'> {
  criadoEm: string
  /** Seguidas: uma entrega que chega apaga-as. */
  falhas: number
}

/** Coleção `assinaturas_entregas`: um aviso a um endereço. Fica uns dias depois de entregue, para não sair outra vez. */
export interface EntregaGuardada {
  webhookId: string
  evento: EventoDoDocumento
  corpo: string
  criadaEm: string
  espera: boolean
  /** Muda a cada tentativa: é o que a põe a andar. */
  chamadaEm: string
}

export const lugarDas = <Quais extends 'chaves' | 'webhooks' | 'entregas'>(ambiente: string, colecao: Quais) =>
  `orgs/${ambiente}/assinaturas_${colecao}` as const

export const nomeDoSegredo = (webhookId: string): string => `webhook-de-assinaturas:${webhookId}`
