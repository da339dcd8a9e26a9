/*
 * Reads a client and then its contacts, stored under the same id in another collection. Without an
 * id or a client the result is null; without contacts, contatosPorSetor is undefined.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Cliente, ContatosDoCliente } from '../../tipos'
import { type ClienteComContatos, COLECAO_DOS_CONTATOS } from '../contatosDoCliente'

export async function lerClienteComContatos(
  leitor: Pick<Banco | Transacao, 'ler'>,
  raiz: string,
  id: string | undefined,
): Promise<(Cliente & ClienteComContatos) | null> {
  const cliente = id ? await leitor.ler<Cliente>(`${raiz}/clientes/${id}`) : null
  const contatos = cliente && (await leitor.ler<ContatosDoCliente>(`${raiz}/${COLECAO_DOS_CONTATOS}/${id}`))
  return cliente && { ...cliente, contatosPorSetor: contatos?.contatosPorSetor }
}
