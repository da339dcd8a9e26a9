/*
 * Flattens the menu and the loaded parts of the portal into one list of search entries. Each entry
 * has the same shape whatever its source: a name to show, a kind, extra words and the path to
 * open. It does no matching itself, and nothing is cached, so it must be built again when a part
 * arrives.
 */
import type { ItemPublicado } from './itemPublicado'
import type { TelaDoMenu } from './menu'

export interface AchadoDoPortal {
  nome: string
  especie: 'Tela' | 'Pedir' | 'Seu pedido' | 'Documento' | 'Material' | 'Ajuda'
  palavras: string
  caminho: string
}

/** O que a busca lê de cada parte; a que ainda não chegou não acrescenta nada. */
export interface PartesDaBusca {
  /**
   * Both the part and each list inside it may be absent; every level falls back to an empty list.
   */
  pedidos?: {
    abertos?: readonly { tipo: string; titulo: string; descricao?: string; palavras?: readonly string[] }[]
    lista?: readonly { id: string; titulo: string; protocolo?: string | number; resumo?: string }[]
  } | null
  documentos?: { publicados?: readonly ItemPublicado[] } | null
  materiais?: { comigo?: readonly { id: string; nome: string; identificacao?: string | null }[] } | null
  ajuda?: readonly { id: string; pergunta: string; palavras?: string }[]
}

/**
 * Encodes the id so that one holding a slash stays a single piece of the path: "a/b" becomes
 * "a%2Fb".
 */
const com = (tela: string, id: string) => `${tela}/${encodeURIComponent(id)}`
/**
 * Drops null, undefined and empty strings before joining, so missing fields leave no stray spaces.
 */
const juntar = (...palavras: (string | null | undefined)[]) => palavras.filter(Boolean).join(' ')

/**
 * Entries keep the order of the sources, menu first. Menu ids are used as paths unchanged, while
 * the rest go through com. A request titled "Férias" with protocolo 12 is named "Férias, pedido
 * 12"; without one, trim leaves "Férias, pedido". Payslips get fixed extra words, so they can be
 * found by terms their title may lack.
 */
export const indiceDaBusca = (menu: readonly TelaDoMenu[], partes: PartesDaBusca): AchadoDoPortal[] => [
  ...menu.map(({ id, nome, palavras }) => ({ nome, especie: 'Tela' as const, palavras, caminho: id })),
  ...(partes.pedidos?.abertos ?? []).map(({ tipo, titulo, descricao, palavras = [] }) => ({
    nome: titulo,
    especie: 'Pedir' as const,
    palavras: juntar(descricao, ...palavras),
    caminho: com('pedir', tipo),
  })),
  ...(partes.pedidos?.lista ?? []).map(({ id, titulo, protocolo, resumo }) => ({
    nome: `${titulo}, pedido ${protocolo ?? ''}`.trim(),
    especie: 'Seu pedido' as const,
    palavras: juntar(resumo),
    caminho: com('pedidos', id),
  })),
  ...(partes.documentos?.publicados ?? []).map(({ id, titulo, colecao }) => ({
    nome: titulo,
    especie: 'Documento' as const,
    palavras: colecao === 'contracheques' ? 'holerite salario pagamento' : '',
    caminho: com('documentos', id),
  })),
  ...(partes.materiais?.comigo ?? []).map(({ id, nome, identificacao }) => ({
    nome,
    especie: 'Material' as const,
    palavras: juntar(identificacao),
    caminho: com('materiais', id),
  })),
  ...(partes.ajuda ?? []).map(({ id, pergunta, palavras }) => ({
    nome: pergunta,
    especie: 'Ajuda' as const,
    palavras: juntar(palavras),
    caminho: com('ajuda', id),
  })),
]
