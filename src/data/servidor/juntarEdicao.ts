import { recusa } from '@nuvem/comum/erros'
import { juntarOuRecusar, motivoDaRecusa } from '../gravacao/mudancasDaEdicao'

/**
 * O formulário que chega inteiro a uma função, por cima do que está guardado agora: vale o que a pessoa mudou desde
 * `aoAbrir`. Os três na forma da entrada da função. Sem `aoAbrir`, vale o pedido.
 */
export function juntarEdicao<T extends object>(aoAbrir: T | undefined, pedido: T, guardado: T): T {
  if (!aoAbrir) return pedido
  try {
    return juntarOuRecusar(aoAbrir, pedido, guardado)
  } catch (erro) {
    throw recusa(motivoDaRecusa(erro) ?? String(erro))
  }
}
