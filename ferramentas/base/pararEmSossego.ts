import { parentPort } from 'node:worker_threads'

/**
 * Uma linha terminada no meio de uma chamada ao banco derruba o processo de todas, com os resultados dos testes: o que um
 * deles deixou a correr para antes disso.
 */
const porto = parentPort
if (porto && !Object.hasOwn(porto, 'postMessage')) {
  const responder = porto.postMessage.bind(porto)
  porto.postMessage = (resposta: unknown) => {
    responder(resposta)
    const acabou = (resposta as { type?: unknown } | null)?.type === 'stopped'
    if (acabou) Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0)
  }
}
