import { decodificar } from '@nuvem/comum/valores'
import { type ContaDaParte, contasDaParte, type ParteDoMes } from '../calculo/partesDoMes'

/** A primeira entrega é pequena: com ela a lista começa a aparecer. */
const PRIMEIRAS = 10
const CONTAS_POR_ENTREGA = 100

addEventListener('message', ({ data }: MessageEvent<ParteDoMes>) => {
  let prontas: ContaDaParte[] = []
  let cabem = PRIMEIRAS
  // Os instantes atravessam na forma crua.
  for (const conta of contasDaParte(decodificar<never>(data))) {
    prontas.push(conta)
    if (prontas.length < cabem) continue
    postMessage(prontas)
    prontas = []
    cabem = CONTAS_POR_ENTREGA
  }
  postMessage(prontas)
  postMessage(null)
})
