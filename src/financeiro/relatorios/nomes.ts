/*
 * Turns ids into the names and tax documents that the reports print. nomesDosRelatorios indexes
 * each register by id once and returns lookup functions that give an empty string for an unknown
 * id. nomeDoCliente and nomeDoFornecedor sit on top of them and choose the text shown when there
 * is no id or no match.
 */
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { seNaoVeio } from '@/data/leituras/recebeTudo'

export type ComFornecedor = Pick<Despesa, 'fornecedorId' | 'fornecedorNome'>
type Cadastro = readonly { id: string; nome: string; cnpj?: string }[]

const SO_PELO_NOME = 'nome:'

/**
 * The id wins over the name. Without an id, a supplier named Sol gets the key "nome:Sol", so its
 * expenses still group together; with neither, the key is empty and prints as "Sem fornecedor".
 */
export const chaveDoFornecedor = ({ fornecedorId, fornecedorNome }: ComFornecedor): string =>
  fornecedorId || (fornecedorNome ? SO_PELO_NOME + fornecedorNome : '')

/** Cada busca dá "" quando não sabe. */
export function nomesDosRelatorios(dados: Record<'clientes' | 'fornecedores' | 'postos' | 'centrosCusto', Cadastro>) {
  const buscaEm = (lista: Cadastro, campo: 'nome' | 'cnpj') => {
    const porId = mapaPorId(lista)
    return (id: string) => porId.get(id)?.[campo] ?? ''
  }
  const cadastrado = buscaEm(dados.fornecedores, 'nome')
  return {
    cliente: buscaEm(dados.clientes, 'nome'),
    clienteDoc: buscaEm(dados.clientes, 'cnpj'),
    // A name-only key has no register entry, so the lookup is skipped and the prefix cut off when
    // no example is given.
    fornecedor: (chave: string, exemplo?: ComFornecedor): string =>
      chave.startsWith(SO_PELO_NOME)
        ? exemplo?.fornecedorNome || chave.slice(SO_PELO_NOME.length)
        : cadastrado(chave) || exemplo?.fornecedorNome || '',
    fornecedorDoc: buscaEm(dados.fornecedores, 'cnpj'),
    posto: buscaEm(dados.postos, 'nome'),
    centro: buscaEm(dados.centrosCusto, 'nome'),
  }
}

export type NomesDosRelatorios = ReturnType<typeof nomesDosRelatorios>

export const nomeDoCliente = (nomes: NomesDosRelatorios, id: string): string =>
  id ? nomes.cliente(id) || seNaoVeio('clientes', 'Cliente removido') : 'Sem cliente'

export const nomeDoFornecedor = (nomes: NomesDosRelatorios, chave: string, exemplo?: ComFornecedor): string =>
  chave ? nomes.fornecedor(chave, exemplo) || seNaoVeio('fornecedores', 'Fornecedor removido') : 'Sem fornecedor'
