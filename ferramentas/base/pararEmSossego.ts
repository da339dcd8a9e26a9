import { setImmediate } from 'node:timers'
import { parentPort } from 'node:worker_threads'

/**
 * Uma linha terminada no meio de uma chamada ao banco derruba o processo de todas, com os resultados dos testes: o que um
 * deles deixou a correr para antes disso. E para sozinho na sua vez: terminada numa promessa, a linha ainda entregaria ao
 * servidor o que acaba de chegar por HTTP, e o Node cairia ao lê-lo.
 */
const porto = parentPort
if (porto && !Object.hasOwn(porto, 'postMessage')) {
  const responder = porto.postMessage.bind(porto)
  const naVez = setImmediate
  porto.postMessage = (resposta: unknown) => {
    if ((resposta as { type?: unknown } | null)?.type !== 'stopped') return responder(resposta)
    naVez(() => {
      responder(resposta)
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0)
    })
  }
}
