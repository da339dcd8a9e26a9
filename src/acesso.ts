/*
 * Gathers the access rules that the rooms declare into two lookup tables, one by collection name
 * and one by file folder. It all runs once, as the module loads, and a name declared twice stops
 * the load with an error. Collection rules are wrapped from the inside out: comoPodiaEntao, the
 * portal check, then the limits for an actor with soOlha. The portal and soOlha wrappers can
 * narrow reading and writing, but never grant what the inner rule refuses.
 */
import type { RegraDaColecao, TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegraDeArquivos, RegrasDeArquivos } from '@nuvem/comum/arquivos'
import { comoPodiaEntao, comQuemTrabalhava } from '@/data/offline/acessoDeAntes'
import { LEMBRADOS_DOS_PARAMETROS } from '@/folha/parametros/lembrados'
import { leNaParede, linhasNaParede, ocultosNaParede } from '@/paineis/televisao/oQueAParedeLe'
import type { Ator } from '@/sessao/permissoes/ator'
import { type RegrasDeConfig, regraDeConfig } from '@/sessao/permissoes/config'
import { podeLerNoPortal } from '@/sessao/permissoes/portal'

interface Sala {
  acesso: TabelaDeAcesso<Ator>
  arquivos?: RegrasDeArquivos<Ator>
  config?: RegrasDeConfig
}

/**
 * The pattern reaches one folder deep, so an acesso.ts nested further down is not picked up.
 */
const salas = Object.values(import.meta.glob<Sala>('./*/acesso.ts', { eager: true }))

/**
 * Object.assign would let the last table win in silence, so repeats are sought first: with names
 * a, b, a the third has indexOf 0 instead of 2, and a is reported.
 */
function juntar<T extends object>(tabelas: readonly T[]): T {
  const nomes = tabelas.flatMap(tabela => Object.keys(tabela))
  const repetido = nomes.find((nome, i) => nomes.indexOf(nome) !== i)
  if (repetido) throw new Error(`Duas salas declaram o acesso de "${repetido}".`)
  return Object.assign({}, ...tabelas)
}

type Regra = RegraDaColecao<Ator>

/** O registro do aparelho e a conta do que ele leu: é tudo o que grava a televisão da parede. */
const A_PAREDE_GRAVA: ReadonlySet<string> = new Set(['aparelhos', 'aparelhos_segredos', '/uso_dados'])

const comAParede = (nome: string, regra: Regra): Regra => ({
  ...regra,
  le: quem => regra.le(quem) && (!quem.soOlha || leNaParede(nome)),
  linhas: (quem, porId) => [...(regra.linhas?.(quem, porId) ?? []), ...(quem.soOlha ? linhasNaParede(nome, quem) : [])],
  ocultos: quem => [...(regra.ocultos?.(quem) ?? []), ...(quem.soOlha ? ocultosNaParede(nome, quem) : [])],
  // Being in the set only lifts the ban on the wall; the collection's own rule must still agree.
  escreve: (quem, ...resto) => (!quem.soOlha || A_PAREDE_GRAVA.has(nome)) && regra.escreve(quem, ...resto),
})

const semQuemSaiuDoPortal = (nome: string, regra: Regra): Regra => ({
  ...regra,
  le: quem => podeLerNoPortal(nome, quem) && regra.le(quem),
})

const config = {
  ...regraDeConfig(juntar(salas.map(sala => sala.config ?? {}))),
  lembra: LEMBRADOS_DOS_PARAMETROS,
}
/**
 * config passes through juntar as well, so a room that declares a collection of that name fails
 * instead of being overwritten.
 */
const dasSalas = juntar<TabelaDeAcesso<Ator>>([...salas.map(sala => sala.acesso), { config }])

/** As regras de todas as salas numa tabela só: a página a lê para não pedir o que seria recusado; o servidor decide. */
export const tabelaDeAcesso: TabelaDeAcesso<Ator> = Object.fromEntries(
  Object.entries(dasSalas).map(([nome, regra]) => [
    nome,
    comAParede(nome, semQuemSaiuDoPortal(nome, comoPodiaEntao(nome, regra))),
  ]),
)

const arquivos = juntar<RegrasDeArquivos<Ator>>(salas.map(sala => sala.arquivos ?? {}))

/** Nenhum cartão da televisão da parede mostra uma foto ou um papel. */
const semAParede = (regra: RegraDeArquivos<Ator>): RegraDeArquivos<Ator> => ({
  ...regra,
  le: (quem, caminho) => !quem.soOlha && regra.le(quem, caminho),
  escreve: (quem, caminho) => !quem.soOlha && regra.escreve(quem, caminho),
})

export const regrasDeArquivos: RegrasDeArquivos<Ator> = Object.fromEntries(
  Object.entries(arquivos).map(([pasta, regra]) => [pasta, semAParede(comQuemTrabalhava(pasta, regra))]),
)
