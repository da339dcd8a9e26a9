import { compararTexto, normalizarTexto } from '../../texto/basico'

export interface OpcaoDeFiltro {
  id: string
  nome: string
}

const textoLimpo = (valor: unknown) => String(valor ?? '').trim()

/** Uma opção por id; nomes repetidos ganham " (2)", " (3)" para que se possa escolher entre eles. */
export function opcoesDistintas<T>(
  itens: readonly T[],
  idDe: (item: T) => unknown,
  nomeDe: (id: string, item: T) => unknown,
  vazio = 'sem nome',
): OpcaoDeFiltro[] {
  const nomes = new Map<string, string>()
  for (const item of itens) {
    const id = textoLimpo(idDe(item))
    if (id && !nomes.has(id)) nomes.set(id, textoLimpo(nomeDe(id, item)) || vazio)
  }
  const vezes = new Map<string, number>()
  return Array.from(nomes, ([id, nome]) => ({ id, nome }))
    .sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.id, b.id))
    .map(({ id, nome }) => {
      const chave = normalizarTexto(nome)
      const vez = (vezes.get(chave) ?? 0) + 1
      vezes.set(chave, vez)
      return { id, nome: vez === 1 ? nome : `${nome} (${vez})` }
    })
}

/** Uma opção por valor escrito nos itens, em ordem. */
export const opcoesDosValores = <T>(itens: readonly T[], valorDe: (item: T) => unknown): OpcaoDeFiltro[] =>
  [...new Set(itens.map(item => textoLimpo(valorDe(item))))]
    .filter(Boolean)
    .sort(compararTexto)
    .map(valor => ({ id: valor, nome: valor }))

export interface Criterio<T> {
  valor: string | null | undefined
  /** Com uma lista, basta que ela tenha o valor. */
  de: (item: T) => string | readonly string[] | null | undefined
}

export function filtrarPorValores<T>(itens: readonly T[], criterios: readonly Criterio<T>[]): T[] {
  const emUso = criterios.filter(({ valor }) => valor)
  return itens.filter(item =>
    emUso.every(({ valor, de }) => {
      const doItem = de(item)
      return Array.isArray(doItem) ? doItem.includes(valor) : doItem === valor
    }),
  )
}

export interface Filtro {
  rotulo: string
  valor: string
  aoMudar: (id: string) => void
  opcoes: readonly OpcaoDeFiltro[]
  todos?: string
  ordenar?: boolean
}

/** Um filtro de uma opção só não muda nada, a não ser que já esteja escolhido. */
export const filtrosVisiveis = <F extends Pick<Filtro, 'valor' | 'opcoes'>>(filtros: readonly F[]): F[] =>
  filtros.filter(({ valor, opcoes }) => opcoes.length > 1 || valor !== '')

/** Os filtros em uso, para o alto de um papel: "posto Portaria · função Vigilante". */
export const resumoDosFiltros = (filtros: readonly Filtro[]): string =>
  filtros
    .filter(({ valor }) => valor)
    .map(
      ({ rotulo, valor, opcoes }) => `${rotulo.toLowerCase()} ${opcoes.find(({ id }) => id === valor)?.nome ?? valor}`,
    )
    .join(' · ')
