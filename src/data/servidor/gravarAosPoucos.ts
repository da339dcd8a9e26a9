import type { Banco, Lote } from '@nuvem/servidor/banco'
import { fatiar } from '../empresa/fatiar'

const POR_COMMIT = 50

/**
 * Milhares de registros pesados num commit só seguram o servidor, e com ele quem bate o ponto. Se parar a meio, quem chama tem de
 * achar, na vez seguinte, os que faltam.
 */
export async function gravarAosPoucos<Item>(
  banco: Pick<Banco, 'lote' | 'escrever'>,
  itens: readonly Item[],
  gravar: (lote: Lote, item: Item) => unknown,
): Promise<void> {
  for (const alguns of fatiar(itens, POR_COMMIT)) {
    const lote = banco.lote()
    for (const item of alguns) await gravar(lote, item)
    await banco.escrever(lote)
  }
}
