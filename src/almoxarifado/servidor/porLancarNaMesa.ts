import { recusa } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { DocumentoPorLancar } from '../tiposDoMaterial'

/** Só uma pessoa o resolve: a segunda a chegar ouve que já está. */
export async function lerPorLancar(
  lugar: Pick<Banco | Transacao, 'ler'>,
  caminho: string,
): Promise<DocumentoPorLancar> {
  const guardado = await lugar.ler<DocumentoPorLancar>(caminho)
  if (!guardado || guardado.negado) throw recusa('Outra pessoa já resolveu este documento.')
  return guardado
}
