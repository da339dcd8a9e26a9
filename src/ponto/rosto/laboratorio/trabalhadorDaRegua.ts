/*
 * Runs medirBase in a worker, posting progress at multiples of 25, then the result.
 */
import { medirBase, type RostoDaBase } from './regua'

addEventListener('message', ({ data }: MessageEvent<RostoDaBase[]>) => {
  const medida = medirBase(data, (feitos, total) => feitos % 25 || postMessage({ feitos, total }))
  postMessage({ medida })
})
