import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import type { Ator } from '@/sessao/permissoes/ator'
import { type RegrasDeConfig, regraDeConfig } from '@/sessao/permissoes/config'

interface Sala {
  acesso: TabelaDeAcesso<Ator>
  arquivos?: RegrasDeArquivos<Ator>
  config?: RegrasDeConfig
}

const salas = Object.values(import.meta.glob<Sala>('./*/acesso.ts', { eager: true }))

function juntar<T extends object>(tabelas: readonly T[]): T {
  const nomes = tabelas.flatMap(tabela => Object.keys(tabela))
  const repetido = nomes.find((nome, i) => nomes.indexOf(nome) !== i)
  if (repetido) throw new Error(`Duas salas declaram o acesso de "${repetido}".`)
  return Object.assign({}, ...tabelas)
}

const config = regraDeConfig(juntar(salas.map(sala => sala.config ?? {})))

/** As regras de todas as salas numa tabela só: a página a lê para não pedir o que seria recusado; o servidor decide. */
export const tabelaDeAcesso = juntar<TabelaDeAcesso<Ator>>([...salas.map(sala => sala.acesso), { config }])
export const regrasDeArquivos = juntar(salas.map(sala => sala.arquivos ?? {}))
