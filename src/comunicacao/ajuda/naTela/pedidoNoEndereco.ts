/** O que um link pede que o painel de ajuda mostre ao abrir. */
export interface PedidoDeAjuda {
  artigo?: string
  foco?: string
  busca?: string
}

const MAIOR_BUSCA = 120

export const SEM_PEDIDO = { ajudaArtigo: '', ajudaFoco: '', ajudaBusca: '' }

export function pedidoNoEndereco(endereco: URLSearchParams): PedidoDeAjuda | null {
  const artigo = endereco.get('ajudaArtigo')
  if (!artigo) return null
  const foco = endereco.get('ajudaFoco') ?? ''
  return {
    artigo,
    foco: /^tarefa-\d+$/.test(foco) ? foco : undefined,
    busca: endereco.get('ajudaBusca')?.slice(0, MAIOR_BUSCA),
  }
}
