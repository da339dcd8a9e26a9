/*
 * Describes a draft item in one line: its name, its value, from when it holds and for whom.
 * nomesDe first builds the lookups from the company's records, and the other functions receive the
 * result, so one set of names serves a whole list. The ordering at the end works on the items
 * themselves and needs no names.
 */
import { ehMapa } from '@nuvem/comum/valores'
import { eChaveDeDePara } from '@/data/contador/dePara'
import type { EscopoDoValor, ItemDoRascunho } from '@/data/contador/valorDoContador'
import { planoDeContasPadrao } from '@/financeiro/plano/planoDeContas'
import { vigenciaEmTexto } from '../pecas/vigenciaEmTexto'
import { catalogoDeChaves, chaveSegueALei } from '../valores/chaves'
import { chavesDoDePara } from '../valores/dePara'
import { valorPorExtenso } from '../valores/textosDoValor'

type Nomeados = readonly { id: string; nome: string }[]

/** Como se chamam as chaves, os contratos e os serviços; o que não tem nome aparece como está guardado. */
export interface Nomes {
  chave: (chave: string) => string
  escopo: (escopo: EscopoDoValor) => string
}

export function nomesDe(cadastros: { categorias?: Nomeados; contratos?: Nomeados; servicos?: Nomeados }): Nomes {
  const { categorias = planoDeContasPadrao, contratos = [], servicos = [] } = cadastros
  // Later entries replace earlier ones with the same key, so a label built from the categories
  // wins over the catalogue's.
  const rotulos = new Map([...catalogoDeChaves, ...chavesDoDePara(categorias)].map(uma => [uma.chave, uma.rotulo]))
  const porId = (lista: Nomeados) => new Map(lista.map(({ id, nome }) => [id, nome]))
  const contrato = porId(contratos)
  const servico = porId(servicos)
  return {
    chave: chave => rotulos.get(chave) ?? chave,
    escopo: ({ tipo, id }) =>
      tipo === 'contrato' ? `contrato ${contrato.get(id) || id}` : `serviço ${servico.get(id) || id}`,
  }
}

type ComValor = Pick<ItemDoRascunho, 'chave' | 'valor' | 'unidade'>

/**
 * A null value has two meanings: in a key that follows the law it says "use the law", in any other
 * it is a choice still to be made.
 */
export const faltaEscolher = ({ chave, valor }: ComValor): boolean => (valor ?? null) === null && !chaveSegueALei(chave)

export function valorDoItem(item: ComValor): string {
  const { chave, valor, unidade } = item
  // Tested first, because a null that gets past here is written out as following the law.
  if (faltaEscolher(item)) return 'a escolher'
  if (eChaveDeDePara(chave) && ehMapa(valor)) return `conta ${valor.conta_do_escritorio}`
  return valorPorExtenso(valor, unidade)
}

/**
 * The cnpj scope is handled here because nomes.escopo would call it a service: it knows only
 * contracts and everything else.
 */
export const quandoEOnde = ({ vigencia, escopo }: Pick<ItemDoRascunho, 'vigencia' | 'escopo'>, nomes: Nomes): string =>
  vigenciaEmTexto(vigencia) + (escopo.tipo === 'cnpj' ? '' : ` · só para o ${nomes.escopo(escopo)}`)

export const linhaDoItem = (item: ItemDoRascunho, nomes: Nomes): string =>
  `${nomes.chave(item.chave)}: ${valorDoItem(item)} · ${quandoEOnde(item, nomes)}`

const POSICOES = new Map(catalogoDeChaves.map(({ chave }, i) => [chave, i]))
/**
 * A key outside the catalogue gets the size of the map, one past the last position, and so sorts
 * after the known ones.
 */
const posicao = ({ chave }: ItemDoRascunho) => POSICOES.get(chave) ?? POSICOES.size
const ehExcecao = ({ escopo }: ItemDoRascunho) => Number(escopo.tipo !== 'cnpj')

/** O que vale para a empresa inteira vem antes: centenas de exceções não escondem o regime. */
export const emOrdem = <I extends ItemDoRascunho>(itens: readonly I[]): I[] =>
  itens.toSorted(
    (a, b) => ehExcecao(a) - ehExcecao(b) || posicao(a) - posicao(b) || a.escopo.id.localeCompare(b.escopo.id),
  )
