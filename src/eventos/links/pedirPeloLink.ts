import { noServidor } from '@nuvem/cliente/funcoes'

type Chamada<Arquivo extends { default: unknown }> = ReturnType<typeof noServidor<Arquivo>>

/**
 * O que diz de que link se trata vai também no passe, separado por "/": só por ele o servidor aceita um pedido com um
 * rosto ou uma assinatura de quem não tem conta.
 */
export const pedirPeloLink =
  <Arquivo extends { default: unknown }>(
    nome: string,
    link: readonly (keyof Parameters<Chamada<Arquivo>>[0])[],
  ): Chamada<Arquivo> =>
  pedido =>
    noServidor<Arquivo>(nome, { passe: link.map(parte => pedido[parte]).join('/') })(pedido)
