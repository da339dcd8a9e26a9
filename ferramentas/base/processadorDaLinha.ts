import { readFileSync } from 'node:fs'

/**
 * Os milissegundos de processador que esta linha já gastou: numa máquina ocupada, o relógio conta também o que outros fizeram
 * entretanto. Só o Linux os diz de cada linha; noutro sistema, vale o relógio.
 */
export function processadorDaLinha(): number {
  if (process.platform !== 'linux') return performance.now()
  return Number.parseInt(readFileSync('/proc/thread-self/schedstat', 'latin1'), 10) / 1e6
}
