/*
 * Maps a conversation key to the person in the registry who holds that number. Small mappers
 * reduce each record to its key and name, and the search walks the collections in a fixed order,
 * comparing keys that chaveDaConversa has already produced. The caller must pass a key made the
 * same way, not a raw phone.
 */
import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { ClienteDeEvento } from '@/cadastro/clienteDeEvento'
import type { Prestador } from '@/cadastro/prestador'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { chaveDaConversa } from '../../conversas/telefone'
import type { VinculoDaConversa } from '../../tipos'

interface Contato {
  chave: string
  nome: string
  saiu?: boolean
}

/**
 * Null when the phone yields no key.
 */
const contato = (nome: string, telefone: unknown): Contato | null => {
  const chave = chaveDaConversa(telefone)
  return chave ? { chave, nome } : null
}
const doColaborador = (ficha: Registro<Funcionario>) => {
  const dele = contato(ficha.nome, ficha.tel)
  return dele && { ...dele, saiu: !estaAtiva(ficha) }
}
const doPrestador = ({ nome, telefone }: Registro<Prestador>) => contato(nome, telefone)
const doCliente = ({ nome, telefone }: Registro<ClienteDeEvento>) => contato(nome, telefone)

/**
 * De quem é o número no cadastro: primeiro os colaboradores, depois os prestadores e os clientes de eventos. Um número muda
 * de dono: quem saiu da empresa só conta se mais ninguém o tem.
 */
export async function donoDoTelefone(banco: Banco, ambiente: string, chave: string): Promise<VinculoDaConversa | null> {
  const raiz = `orgs/${ambiente}`
  // Functions rather than started reads: a later collection is read only when the earlier ones
  // gave no current holder.
  const buscas = [
    ['funcionario', () => banco.naMemoria(`${raiz}/funcionarios`, doColaborador)],
    ['prestador', () => banco.naMemoria(`${raiz}/prestadores`, doPrestador)],
    ['cliente', () => banco.naMemoria(`${raiz}/eventos_clientes`, doCliente)],
  ] as const
  let quemSaiu: VinculoDaConversa | null = null
  for (const [tipo, ler] of buscas)
    for (const [id, { chave: dele, nome, saiu }] of await ler()) {
      if (dele !== chave) continue
      if (!saiu) return { tipo, id, nome }
      // Keeps the first departed employee and goes on looking, so a client with the same key still
      // wins.
      quemSaiu ??= { tipo, id, nome }
    }
  return quemSaiu
}
