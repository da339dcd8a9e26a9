/*
 * Keeps named sets of request lines in the browser and merges them back into a request. comOKit
 * builds the next list and guardarKits writes it whole, so a kit lasts only once the first result
 * goes to the second. lerKitsSalvos checks the shape of what it reads, and aplicarKit adds a kit
 * to the lines and leaves the count that fraseDoKit words.
 */
import { compararTexto } from '@/data/texto/basico'
import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import type { ItemDoAlmoxarifado, TamanhosDaPessoa } from '../tiposDoMaterial'
import { incluirNaRequisicao, type LinhaPedida } from './carrinho'

interface LinhaDoKit {
  itemId: string
  tamanho: string | null
  quantidade: number
}

/** Um conjunto de itens que se pede sempre junto, guardado neste navegador. */
export interface KitDeRequisicao {
  id: string
  nome: string
  linhas: LinhaDoKit[]
}

const ONDE_FICAM = 'tarvo:almoxarifado:kits'

/**
 * The empty array makes flatMap drop a bad line and keep the rest of the kit. Zero, negative, NaN
 * and infinite quantities fail the test.
 */
function lerLinha(guardada: unknown): LinhaDoKit | [] {
  const { itemId, tamanho, quantidade } = (guardada ?? {}) as Record<string, unknown>
  const serve = typeof itemId === 'string' && typeof quantidade === 'number' && quantidade > 0 && quantidade < Infinity
  return serve ? { itemId, tamanho: typeof tamanho === 'string' ? tamanho : null, quantidade } : []
}

function lerKit(guardado: unknown): KitDeRequisicao | [] {
  const { id, nome, linhas } = (guardado ?? {}) as Record<string, unknown>
  if (typeof nome !== 'string' || !Array.isArray(linhas)) return []
  // A kit stored without a usable id answers by its name. One whose lines all fail stays, with no
  // lines.
  return { id: typeof id === 'string' && id ? id : nome, nome, linhas: linhas.flatMap(lerLinha) }
}

export function lerKitsSalvos(): KitDeRequisicao[] {
  try {
    const guardados: unknown = JSON.parse(localStorage.getItem(ONDE_FICAM) ?? '[]')
    return Array.isArray(guardados) ? guardados.flatMap(lerKit) : []
  } catch (erro) {
    console.warn('[almoxarifado] não consegui ler os kits salvos', erro)
    return []
  }
}

/** Lança a falha do navegador, se ele não deixa guardar. */
export const guardarKits = (kits: readonly KitDeRequisicao[]): void =>
  localStorage.setItem(ONDE_FICAM, JSON.stringify(kits))

/** O tamanho de um item com grade é de quem recebe, e não do kit. O de mesmo nome é trocado. */
export function comOKit(
  kits: readonly KitDeRequisicao[],
  nome: string,
  linhas: readonly LinhaPedida[],
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>,
): KitDeRequisicao[] {
  const novo: KitDeRequisicao = {
    id: `k${Date.now().toString(36)}`,
    nome,
    linhas: linhas.flatMap(({ itemId, tamanho, quantidade }) =>
      quantidade ? { itemId, tamanho: itensPorId.get(itemId)?.grade?.some(Boolean) ? null : tamanho, quantidade } : [],
    ),
  }
  // Names match without regard to case, so "Admissão" replaces "admissão". The sort acts on a
  // fresh array and leaves the caller's list alone.
  return [...kits.filter(kit => kit.nome.toLowerCase() !== nome.toLowerCase()), novo].sort((a, b) =>
    compararTexto(a.nome, b.nome),
  )
}

interface KitAplicado {
  linhas: LinhaPedida[]
  /** Itens apagados ou desativados. */
  deFora: number
}

export function aplicarKit(
  kit: KitDeRequisicao,
  linhas: readonly LinhaPedida[],
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>,
  medidas: TamanhosDaPessoa | undefined,
): KitAplicado {
  let novas = [...linhas]
  let deFora = 0
  for (const { itemId, tamanho, quantidade } of kit.linhas) {
    const item = itensPorId.get(itemId)
    // Only an explicit false deactivates; an item without the field still goes in.
    if (!item || item.ativo === false) {
      deFora++
      continue
    }
    // The kit's size holds only while the item's grade still lists it. Otherwise the recipient's
    // measures decide: a shirt saved with null goes out as P to someone who wears P.
    const doKit = tamanho && item.grade?.includes(tamanho) ? tamanho : null
    novas = incluirNaRequisicao(novas, item, doKit ?? tamanhoDaPessoa(item, medidas), quantidade)
  }
  return { linhas: novas, deFora }
}

export const fraseDoKit = (nome: string, deFora: number): string =>
  deFora
    ? `Kit "${nome}" incluído — ${deFora} item(ns) não existem mais no cadastro e ficaram de fora.`
    : `Kit "${nome}" incluído.`
