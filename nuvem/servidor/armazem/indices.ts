import { nomeNaTabela } from '../../comum/acesso'
import type { DadosCrus } from '../../comum/valores'
import { chavesDoDocumento, FORMATO_DAS_CHAVES } from './chaves'
import type { Indice } from './plano'
import type { IndicesDeclarados } from './porta'

/** Um índice como o banco o conhece: o número que as entradas levam e o que ele é. */
export interface IndiceGravado {
  numero: number
  /** JSON de [formato das chaves, coleção, ...campos]: qualquer diferença é outro índice. */
  definicao: string
}

export const definicoesDeclaradas = (declarados: IndicesDeclarados): Set<string> =>
  new Set(
    Object.entries(declarados).flatMap(([colecao, sequencias]) =>
      sequencias.map(campos => JSON.stringify([FORMATO_DAS_CHAVES, colecao, ...campos])),
    ),
  )

export type IndicesPorColecao = ReadonlyMap<string, readonly Indice[]>

export function indicesPorColecao(gravados: readonly IndiceGravado[]): IndicesPorColecao {
  const mapa = new Map<string, Indice[]>()
  for (const { numero, definicao } of gravados) {
    const [, colecao, ...campos]: [number, string, ...string[]] = JSON.parse(definicao)
    mapa.set(colecao, [...(mapa.get(colecao) ?? []), { numero, campos }])
  }
  return mapa
}

export const indicesDaColecao = (
  indices: IndicesPorColecao,
  lugar: { ambiente: string; colecao: string },
): readonly Indice[] => indices.get(nomeNaTabela(lugar)) ?? []

export interface Entrada {
  indice: number
  chave: string
}

const POUCAS = 8

/** Um índice de itens pode ter milhares de chaves num documento só, e a maioria dos outros tem uma. */
function asQueFaltamEm(chaves: readonly string[], procuradas: readonly string[]): string[] {
  if (chaves.length <= POUCAS) return procuradas.filter(chave => !chaves.includes(chave))
  const todas = new Set(chaves)
  return procuradas.filter(chave => !todas.has(chave))
}

/** As entradas que um documento perde e ganha quando muda; as iguais ficam como estão. */
export function entradasQueMudam(
  indices: readonly Indice[],
  { id, antes, depois }: { id: string; antes: DadosCrus | null; depois: DadosCrus | null },
): { saem: Entrada[]; entram: Entrada[] } {
  const saem: Entrada[] = []
  const entram: Entrada[] = []
  for (const { numero: indice, campos } of indices) {
    const velhas = chavesDoDocumento(campos, id, antes)
    const novas = chavesDoDocumento(campos, id, depois)
    for (const chave of asQueFaltamEm(novas, velhas)) saem.push({ indice, chave })
    for (const chave of asQueFaltamEm(velhas, novas)) entram.push({ indice, chave })
  }
  return { saem, entram }
}

/** Encher o índice de milhões de registros leva minutos, com o servidor ainda fechado. Uma vez para todos os ambientes. */
export function dizerCadaBuscaNova(): (colecao: string) => void {
  let dita = ''
  return colecao => {
    if (colecao !== dita) console.log(`Preparando uma busca nova em ${colecao}…`)
    dita = colecao
  }
}
