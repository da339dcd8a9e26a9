import type { RegraDaColecao, TabelaDeAcesso } from '../nuvem/comum/acesso'
import type { Ator } from './shell/permissoes/ator'

const salas = import.meta.glob<{ acesso: TabelaDeAcesso<Ator> }>('./*/acesso.ts', { eager: true })

function juntar(tabelas: readonly TabelaDeAcesso<Ator>[]): TabelaDeAcesso<Ator> {
  const junta: Record<string, RegraDaColecao<Ator>> = {}
  for (const tabela of tabelas)
    for (const [colecao, regra] of Object.entries(tabela)) {
      if (Object.hasOwn(junta, colecao)) throw new Error(`Duas salas declaram o acesso de "${colecao}".`)
      junta[colecao] = regra
    }
  return junta
}

/** As regras de todas as salas numa tabela só: a página a lê para não pedir o que seria recusado; o servidor decide. */
export const tabelaDeAcesso = juntar(Object.values(salas).map(sala => sala.acesso))
