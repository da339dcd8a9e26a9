import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import { type ContaDaParte, contasDaParte, type ParteDoMes } from './partesDoMes'

/** Receber muitas de uma vez prenderia a linha que atende a todos. */
const CONTAS_POR_ENTREGA = 50

export default trabalho(async (parte: ParteDoMes, { entregar }: Bancada<ContaDaParte[]>): Promise<null> => {
  let prontas: ContaDaParte[] = []
  for (const conta of contasDaParte(parte)) {
    prontas.push(conta)
    if (prontas.length < CONTAS_POR_ENTREGA) continue
    await entregar(prontas)
    prontas = []
  }
  await entregar(prontas)
  return null
})
