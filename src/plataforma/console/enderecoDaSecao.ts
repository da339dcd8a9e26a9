/** Uma seção do Painel do Dono, já no cliente de que se fala e com os filtros pedidos. */
export const enderecoDaSecao = (secao: string, parametros: Readonly<Record<string, string>> = {}): string =>
  `/console?${new URLSearchParams({ secao, ...parametros })}`

/** Onde uma seção diz, no endereço, que cliente está aberto nela. */
export const CLIENTE_ABERTO = 'cliente'
