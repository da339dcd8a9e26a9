import type { PedidoPeloLink, Prestador } from '@/cadastro/prestador'

/** De quem pediu a chave e de quem pediu o telefone: quase sempre, uma só. */
export const fotosDoPedido = (pedido: PedidoPeloLink | null | undefined): string[] =>
  [pedido?.fotoUrl, pedido?.fotoDoTelefoneUrl].flatMap(foto => foto || [])

/** O que quem decide tem de comparar; sem endereço, a foto não veio. */
export function fotosAComparar({ fotoUrl, alteracaoPendente: pedido }: Prestador) {
  const duas = pedido?.fotoDoTelefoneUrl !== undefined
  return [
    { deQuem: 'cadastro', url: fotoUrl },
    { deQuem: duas ? 'pediu a chave' : 'pedido', url: pedido?.fotoUrl },
    ...(duas ? [{ deQuem: 'pediu o telefone', url: pedido.fotoDoTelefoneUrl }] : []),
  ]
}
