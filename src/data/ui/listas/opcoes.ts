import { compararTexto, normalizarTexto, textoAparado } from '../../texto/basico'

export interface OpcaoDeFiltro {
  id: string
  nome: string
}

/** O `titulo` é a dica dos `Segmentos`; o `cnpj` distingue a matriz da filial, que têm o mesmo nome. */
type ComNome<N> = ({ readonly nome: N } | { readonly rotulo: N }) & {
  readonly titulo?: string | null
  readonly cnpj?: string | null
}

type Registro<V extends string, N> = V | (({ readonly id: V } | { readonly valor: V }) & ComNome<N>)

/**
 * O que se pode escolher: textos, registros, ou uma tabela com o nome de cada valor. As chaves em algarismos vão numa lista:
 * uma tabela as poria na ordem dos números.
 */
export type Opcoes<V extends string = string, N = string> =
  readonly Registro<V, N>[] | { readonly [valor in V]: string | ComNome<N> }

export interface OpcaoDaLista<V extends string, N> {
  id: V
  nome: N | string
  titulo?: string
}

function comoOpcao<V extends string, N>(id: V, dito: string | ComNome<N>): OpcaoDaLista<V, N> {
  if (typeof dito === 'string') return { id, nome: dito }
  return { id, nome: 'nome' in dito ? dito.nome : dito.rotulo, titulo: dito.titulo ?? undefined }
}

/** Os registros que só o CNPJ distingue: a nota fiscal sairia em nome do outro. */
function nomesRepetidos<N>(opcoes: readonly Registro<string, N>[]): ReadonlySet<unknown> {
  const vistos = new Set<unknown>()
  const repetidos = new Set<unknown>()
  for (const uma of opcoes) {
    if (typeof uma === 'string' || !uma.cnpj) continue
    const { nome } = comoOpcao<string, N>('', uma)
    if (vistos.has(nome)) repetidos.add(nome)
    vistos.add(nome)
  }
  return repetidos
}

function listaDosRegistros<V extends string, N>(opcoes: readonly Registro<V, N>[]) {
  const repetidos = nomesRepetidos(opcoes)
  return opcoes.map((uma): OpcaoDaLista<V, N> => {
    if (typeof uma === 'string') return comoOpcao<V, N>(uma, uma)
    const opcao = comoOpcao<V, N>('id' in uma ? uma.id : uma.valor, uma)
    return uma.cnpj && repetidos.has(opcao.nome) ? { ...opcao, nome: `${opcao.nome} · ${uma.cnpj}` } : opcao
  })
}

export const listaDasOpcoes = <V extends string, N = string>(opcoes: Opcoes<V, N>): OpcaoDaLista<V, N>[] =>
  Symbol.iterator in opcoes
    ? listaDosRegistros<V, N>(opcoes)
    : Object.entries<string | ComNome<N>>(opcoes).map(([id, dito]) => comoOpcao(id as V, dito))

/** Uma opção por id; nomes repetidos ganham " (2)", " (3)" para que se possa escolher entre eles. */
export function opcoesDistintas<T>(
  itens: readonly T[],
  idDe: (item: T) => unknown,
  nomeDe: (id: string, item: T) => unknown,
  vazio = 'sem nome',
): OpcaoDeFiltro[] {
  const nomes = new Map<string, string>()
  for (const item of itens) {
    const id = textoAparado(idDe(item))
    if (id && !nomes.has(id)) nomes.set(id, textoAparado(nomeDe(id, item)) || vazio)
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
  [...new Set(itens.map(item => textoAparado(valorDe(item))))]
    .filter(Boolean)
    .sort(compararTexto)
    .map(valor => ({ id: valor, nome: valor }))

export interface Criterio<T> {
  valor: string | null | undefined
  /** Com uma lista, basta que ela tenha o valor. */
  de: (item: T) => string | readonly string[] | null | undefined
}

/** Um valor escrito com um espaço a mais é o mesmo que `opcoesDosValores` oferece. */
export function filtrarPorValores<T>(itens: readonly T[], criterios: readonly Criterio<T>[]): T[] {
  const emUso = criterios.flatMap(({ valor, de }) => (valor ? { valor: textoAparado(valor), de } : []))
  return itens.filter(item => emUso.every(({ valor, de }) => [de(item)].flat().some(um => textoAparado(um) === valor)))
}

export interface Filtro {
  rotulo: string
  valor: string
  aoMudar: (id: string) => void
  opcoes: Opcoes
  todos?: string
  ordenar?: boolean
}

export const quantasOpcoes = (opcoes: Opcoes): number =>
  Symbol.iterator in opcoes ? opcoes.length : Object.keys(opcoes).length

/** Um filtro de uma opção só não muda nada, a não ser que já esteja escolhido. */
export const filtrosVisiveis = <F extends Pick<Filtro, 'valor' | 'opcoes'>>(filtros: readonly F[]): F[] =>
  filtros.filter(({ valor, opcoes }) => quantasOpcoes(opcoes) > 1 || valor !== '')

export const nomeDaOpcao = (opcoes: Opcoes, escolhida: string): string | undefined =>
  listaDasOpcoes(opcoes).find(({ id }) => id === escolhida)?.nome

/** Os filtros em uso, para o alto de um papel: "posto Portaria · função Vigilante". */
export const resumoDosFiltros = (filtros: readonly Filtro[]): string =>
  filtros
    .filter(({ valor }) => valor)
    .map(({ rotulo, valor, opcoes }) => `${rotulo.toLowerCase()} ${nomeDaOpcao(opcoes, valor) ?? valor}`)
    .join(' · ')
