import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

/** Os bytes que continuam presos depois de uma coleta. */
export function memoriaEmUso(): number {
  setFlagsFromString('--expose-gc')
  runInNewContext('gc(); gc()')
  const { heapUsed, external } = process.memoryUsage()
  return heapUsed + external
}

/** Os bytes que continuam ocupados enquanto alguém guarda o resultado. */
export function memoriaDe(calcular: () => unknown): number {
  const guardados = [calcular()]
  const com = memoriaEmUso()
  guardados.pop()
  return com - memoriaEmUso()
}
