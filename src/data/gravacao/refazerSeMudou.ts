import { ehTrocaVencida } from '@nuvem/comum/escrita'
import { assumirRecusa } from '../offline/pendencias'

const TENTATIVAS = 5

/** Lê, faz a conta e grava. Se um colega mudou entretanto o que `trocar` diz que se leu, lê-se de novo e refaz-se a conta. */
export async function refazerSeMudou<T>(fazer: () => Promise<T>): Promise<T> {
  for (let vez = 1; ; vez++)
    try {
      return await fazer()
    } catch (erro) {
      if (!ehTrocaVencida(erro) || vez === TENTATIVAS) throw erro
      assumirRecusa(erro)
    }
}
