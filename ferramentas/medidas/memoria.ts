import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

/** Os bytes que continuam presos depois de uma coleta. */
export function memoriaEmUso(): number {
  setFlagsFromString('--expose-gc')
  runInNewContext('gc(); gc()')
  const { heapUsed, external } = process.memoryUsage()
  return heapUsed + external
}
