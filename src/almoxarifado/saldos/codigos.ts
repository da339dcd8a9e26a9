import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

export type CodigoLido =
  { tipo: 'item'; itemId: string; tamanho: string | null } | { tipo: 'documento'; documentoId: string }

// Nem a etiqueta de um bem (um endereço, ou "ZOLT-ATIVO|…") nem um código de barras começa assim.
const ITEM = 'ALMOX-ITEM'
const COMPROVANTE = 'ALMOX-DOC'

export const qrDaEtiquetaDoItem = (itemId: string, tamanho?: string | null): string =>
  [ITEM, itemId, ...(tamanho ? [encodeURIComponent(tamanho)] : [])].join('|')

export const qrDoComprovante = (documentoId: string): string => `${COMPROVANTE}|${documentoId}`

function tamanhoDaEtiqueta(escrito: string | undefined): string | null {
  try {
    return decodeURIComponent(escrito ?? '') || null
  } catch {
    return null
  }
}

/** Nulo para o que não é do almoxarifado. O item de uma etiqueta pode já não existir: quem chama confere. */
export function lerCodigoDoAlmox(
  texto: string,
  itens: readonly Pick<ItemDoAlmoxarifado, 'id' | 'codigoBarras'>[],
): CodigoLido | null {
  const codigo = texto.trim()
  const [prefixo, id, tamanho] = codigo.split('|')
  if (id && prefixo === ITEM) return { tipo: 'item', itemId: id, tamanho: tamanhoDaEtiqueta(tamanho) }
  if (id && prefixo === COMPROVANTE) return { tipo: 'documento', documentoId: id }
  const item = codigo && itens.find(({ codigoBarras }) => codigoBarras?.trim() === codigo)
  return item ? { tipo: 'item', itemId: item.id, tamanho: null } : null
}
