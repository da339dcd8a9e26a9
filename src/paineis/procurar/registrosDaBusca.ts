/*
 * Turns records of people, posts, clients, contracts and invoices into the one item shape that the
 * search lists. Each builder first takes the searchable register, and the client names where
 * needed, and returns a function ready for `map`. The register's `destino` decides the address an
 * item opens, while `procura` gathers words that find it without being its label.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { soDigitos } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import type { CadastroPesquisavel, ItemDaBusca } from './tipos'

/**
 * Empty parts go before joining, so a missing value leaves no loose separator.
 */
const juntar = (separador: string, ...partes: readonly (string | null | undefined)[]) =>
  partes.filter(Boolean).join(separador)

type NomesDosClientes = ReadonlyMap<string, string>

/** O registro aberto, na tela que o tem num endereço; nas outras, a lista já filtrada por ele. */
function enderecoDo({ destino }: CadastroPesquisavel, id: string, nome: string): string {
  // Screens listed here open a record by id; any other gets undefined and falls back to a search
  // by name. A person becomes `?ficha=<id>`, a post `?busca=<name>`.
  const parametro = { funcionarios: 'ficha', contratos: 'contrato', 'faturamento-faturas': 'fatura', faturas: 'id' }[
    destino
  ]
  return `/app/${destino}?${parametro ?? 'busca'}=${encodeURIComponent(parametro ? id : nome)}`
}

/** A lista inteira do que se procurou. */
export const enderecoDaLista = ({ destino }: CadastroPesquisavel, busca: string): string =>
  `/app/${destino}?${destino === 'faturamento-faturas' ? 'q' : 'busca'}=${encodeURIComponent(busca)}`

/**
 * The CPF goes in twice, as stored and with digits only, so it is found typed with or without
 * punctuation. An active person shows no status: only the exception is worth the space.
 */
export const itemDaPessoa =
  (cadastro: CadastroPesquisavel) =>
  ({ id, nome, cargo, status, matricula, cpf }: Funcionario): ItemDaBusca => ({
    id,
    rotulo: nome,
    apoio: juntar(' · ', cargo, status === 'Ativo' ? '' : status),
    caminho: enderecoDo(cadastro, id, nome),
    procura: juntar(' ', matricula, cpf, soDigitos(cpf), cargo),
  })

/**
 * A client missing from the map leaves `apoio` undefined and adds nothing to `procura`; the post
 * is still found by name.
 */
export const itemDoPosto =
  (cadastro: CadastroPesquisavel, clientes: NomesDosClientes) =>
  ({ id, nome, clienteId, municipio }: Posto): ItemDaBusca => ({
    id,
    rotulo: nome,
    apoio: clientes.get(clienteId),
    caminho: enderecoDo(cadastro, id, nome),
    procura: juntar(' ', clientes.get(clienteId), municipio),
  })

export const itemDoCliente =
  (cadastro: CadastroPesquisavel) =>
  ({ id, nome, cnpj, contatoNome }: Cliente): ItemDaBusca => ({
    id,
    rotulo: nome,
    apoio: cnpj,
    caminho: enderecoDo(cadastro, id, nome),
    procura: juntar(' ', cnpj, soDigitos(cnpj), contatoNome),
  })

export const itemDoContrato =
  (cadastro: CadastroPesquisavel, clientes: NomesDosClientes) =>
  ({ id, numero, clienteId, descricao, status }: Contrato): ItemDaBusca => ({
    id,
    rotulo: `Contrato ${numero}`,
    apoio: juntar(' · ', clientes.get(clienteId), status === 'Ativo' ? '' : status),
    caminho: enderecoDo(cadastro, id, numero),
    procura: juntar(' ', clientes.get(clienteId), descricao),
  })

/**
 * An invoice without a number is still listed, as a forecast. The empty name passed to the address
 * matters only on a screen that doesn't open by id.
 */
export const itemDaFatura =
  (cadastro: CadastroPesquisavel, clientes: NomesDosClientes) =>
  ({ id, numero, clienteId, descricao, dataVencimento }: Fatura): ItemDaBusca => ({
    id,
    rotulo: numero ? `Fatura ${numero}` : 'Fatura prevista',
    apoio: juntar(' · ', clientes.get(clienteId), dataVencimento && `vence ${diaBr(dataVencimento)}`),
    caminho: enderecoDo(cadastro, id, numero ?? ''),
    procura: juntar(' ', clientes.get(clienteId), descricao),
  })
