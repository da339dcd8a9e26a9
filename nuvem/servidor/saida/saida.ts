import type { Ajustes } from '../ajustes'

export interface PedidoDeSaida {
  method?: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE' | 'HEAD'
  headers?: Readonly<Record<string, string>>
  body?: string | Uint8Array
  prazoMs?: number
  /** Em bytes, da resposta. */
  maximo?: number
}

export interface RespostaDeFora {
  status: number
  headers: Readonly<Record<string, string>>
  corpo: Buffer
  /** Para onde o serviço mandou ir, em endereço inteiro. Nenhum desvio é seguido sozinho. */
  desvio?: string
}

/** O caminho para endereços que um cliente ou uma página escolheu: nunca leva a esta máquina nem à rede dela. */
export class Saida {
  constructor(readonly ajustes: Pick<Ajustes, 'variaveis'>) {}

  chamar(_url: string, _pedido?: PedidoDeSaida): Promise<RespostaDeFora> {
    throw new Error('Falta escrever')
  }

  /** Um endereço público deste servidor, já conferido, para quem abre a própria conexão. */
  resolver(_host: string): Promise<string> {
    throw new Error('Falta escrever')
  }
}
