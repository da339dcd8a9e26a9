import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { IdDoAviso } from '@/data/salas/aviso'
import type { Ator } from '@/sessao/permissoes/ator'

export interface PedidoPorTipo {
  para: string
  /** O id do registro de que a carta fala. */
  referencia: string
  variaveis: Readonly<Record<string, string>>
}

/** Um e-mail que uma página manda pelo nome, em "{tipo}.email.ts" na pasta `servidor/` de uma sala. */
export interface TipoDeEmail {
  aviso: IdDoAviso
  /** O começo do motivo no histórico, quando não é o nome do tipo. */
  prefixo?: string
  quem: (ator: Ator) => boolean
  /** Se este endereço é de quem o registro diz: sem isto, qualquer um mandaria cartas da empresa a qualquer um. */
  alcanca: (pedido: PedidoPorTipo, contexto: Contexto) => Promise<boolean>
  escrever: (pedido: PedidoPorTipo, contexto: Contexto) => Promise<Omit<Carta, 'para'>>
}

export type TiposDeEmail = Readonly<Record<string, () => Promise<TipoDeEmail>>>
