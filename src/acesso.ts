import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import type { RegrasDeArquivos } from '@nuvem/comum/arquivos'
import type { Ator } from '@/sessao/permissoes/ator'
import { type RegrasDeConfig, regraDeConfig } from '@/sessao/permissoes/config'
import { podeLerNoPortal } from '@/sessao/permissoes/portal'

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

/** O registro do aparelho e a conta do que ele leu: é tudo o que grava quem só olha. */
const DE_QUEM_SO_OLHA: ReadonlySet<string> = new Set(['aparelhos', 'aparelhos_segredos', '/uso_dados'])

const semQuemSoOlha = <R extends { escreve: (quem: Ator, ...resto: never[]) => boolean }>(
  regras: Readonly<Record<string, R>>,
): Record<string, R> =>
  Object.fromEntries(
    Object.entries(regras).map(([nome, regra]) => {
      const escreve: R['escreve'] = (quem, ...resto) => !quem.soOlha && regra.escreve(quem, ...resto)
      return [nome, DE_QUEM_SO_OLHA.has(nome) ? regra : { ...regra, escreve }]
    }),
  )

const semQuemSaiuDoPortal = (regras: TabelaDeAcesso<Ator>): TabelaDeAcesso<Ator> =>
  Object.fromEntries(
    Object.entries(regras).map(([nome, regra]) => [
      nome,
      { ...regra, le: (quem: Ator) => podeLerNoPortal(nome, quem) && regra.le(quem) },
    ]),
  )

const config = regraDeConfig(juntar(salas.map(sala => sala.config ?? {})))

/** As regras de todas as salas numa tabela só: a página a lê para não pedir o que seria recusado; o servidor decide. */
export const tabelaDeAcesso = semQuemSoOlha(
  semQuemSaiuDoPortal(juntar<TabelaDeAcesso<Ator>>([...salas.map(sala => sala.acesso), { config }])),
)
export const regrasDeArquivos = semQuemSoOlha(juntar(salas.map(sala => sala.arquivos ?? {})))
