/*
 * Builds the path of a letter inside the actor's organisation and loads it, giving the same
 * refusal when it does not exist and when it is out of reach. The reader may be the database or a
 * transaction, so the check can join the caller's transaction.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Ator } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import type { CartaDeApresentacao } from '../../tipos'

export const caminhoDaCarta = ({ orgId }: Ator, id: string) => `orgs/${orgId}/cartas_apresentacao/${id}` as const

export async function cartaNaMesa(
  leitor: Pick<Banco | Transacao, 'ler'>,
  ator: Ator,
  id: string,
): Promise<CartaDeApresentacao> {
  const carta = await leitor.ler<CartaDeApresentacao>(caminhoDaCarta(ator, id))
  if (!carta || !estaAoAlcance('cartas_apresentacao', ator, { id, dados: { ...carta } }))
    throw recusa('Carta não encontrada.')
  return carta
}
