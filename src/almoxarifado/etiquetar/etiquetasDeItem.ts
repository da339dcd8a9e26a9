/*
 * Expands the chosen items into a flat list with one entry per printed copy, in the order a PDF
 * generator lays them out. The copy count passes through copiasInteiras, which the asset labels
 * share.
 */
import { qrDaEtiquetaDoItem } from '../saldos/codigos'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'

export interface EtiquetaDoItem {
  itemId: string
  tamanho: string | null
  nome: string
  codigo: string | null
  local: string | null
  qr: string
}

const MAIS_COPIAS = 100

/**
 * Truncates first, then clamps to 1–100: 2.9 gives 2, 0 gives 1, 250 gives 100. NaN and the
 * infinities give 1.
 */
export const copiasInteiras = (copias: number): number =>
  Number.isFinite(copias) ? Math.min(Math.max(Math.trunc(copias), 1), MAIS_COPIAS) : 1

export interface ComoEtiquetar {
  copias: number
  /** "tamanho" faz uma etiqueta para cada tamanho do item. */
  modo: 'item' | 'tamanho'
  local: string | null
}

export const montarEtiquetas = (
  itens: readonly Pick<ItemDoAlmoxarifado, 'id' | 'nome' | 'codigo' | 'grade'>[],
  { copias, modo, local }: ComoEtiquetar,
): EtiquetaDoItem[] =>
  itens.flatMap(({ id, nome, codigo, grade }) => {
    // Blank sizes are dropped. With none left, the item still gets its labels, with tamanho null.
    // Sizes P and M with 2 copies give P, P, M, M.
    const tamanhos = modo === 'tamanho' ? (grade ?? []).filter(Boolean) : []
    return (tamanhos.length ? tamanhos : [null]).flatMap(tamanho =>
      Array.from({ length: copiasInteiras(copias) }, () => ({
        itemId: id,
        tamanho,
        nome,
        codigo: codigo || null,
        local,
        qr: qrDaEtiquetaDoItem(id, tamanho),
      })),
    )
  })
