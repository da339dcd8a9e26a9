import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

function coletar(pedido: string): void {
  setFlagsFromString('--expose-gc')
  runInNewContext(pedido)
}

/** O `escoar` de contas de poucos milissegundos: a que corre não paga a coleta do que a anterior largou. */
export const coletarRestos = (): void => coletar("gc({ type: 'minor' })")

/** Os bytes que continuam presos depois de uma coleta. */
export function memoriaEmUso(): number {
  coletar('gc(); gc()')
  const { heapUsed, external } = process.memoryUsage()
  return heapUsed + external
}

/** Os bytes que continuam ocupados enquanto alguém guarda o resultado. */
export function memoriaDe(calcular: () => unknown): number {
  // A primeira coleta deixa sempre alguma coisa do que veio antes, que se contaria aqui.
  memoriaEmUso()
  const guardados = [calcular()]
  const com = memoriaEmUso()
  guardados.pop()
  return com - memoriaEmUso()
}
