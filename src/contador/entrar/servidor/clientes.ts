/*
 * Finds the clients that admit an accountant at this moment and writes access entries for them.
 * anotarAcesso only adds to the lote it receives, so nothing is stored until the caller commits
 * it.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { Instante } from '@nuvem/comum/valores'
import type { Banco, Lote, Registro } from '@nuvem/servidor/banco'
import type { Ambiente } from '@/sessao/tipos'
import { ACESSOS, type AcessoDoContador, type RegistroDeAcesso, VINCULOS } from '../../tipos'
import { vinculoEmVigor } from './admissao'

export interface ClienteDoContador {
  ambiente: Ambiente
  vinculo: Registro<AcessoDoContador>
}

/** Dos ambientes em que o contador já aceitou um convite, os que o recebem agora. */
export async function clientesEmVigor(
  banco: Pick<Banco, 'ler'>,
  uid: string,
  ambientes: readonly string[] = [],
): Promise<ClienteDoContador[]> {
  const lidos = await Promise.all(
    ambientes.map(async orgId => ({
      ambiente: await banco.ler<Ambiente>(`orgs/${orgId}`),
      vinculo: await banco.ler<AcessoDoContador>(`orgs/${orgId}/${VINCULOS}/${uid}`),
    })),
  )
  // vinculoEmVigor gives null for a missing vinculo and for one not valid now, so those clients
  // drop out; the rest keep the order of ambientes.
  return lidos.filter(lido => vinculoEmVigor(lido.vinculo, lido.ambiente, Date.now())) as ClienteDoContador[]
}

export function anotarAcesso(lote: Lote, orgId: string, acesso: Omit<RegistroDeAcesso, 'id' | 'em'>): void {
  lote.criar(`orgs/${orgId}/${ACESSOS}/${novoId()}`, { ...acesso, em: Instante.agora() })
}
