import type { Filtro } from '@nuvem/comum/consulta'
import type { FrescorDoExtrato } from '../conciliacao/extratos/frescorDoExtrato'

/** Um extrato guardado só muda a situação da conta que o carimbo dá por atrasada, e só se for além dele. */
export const buscaDosExtratos = (peloCarimbo: readonly FrescorDoExtrato[]): Filtro[] => [
  ['contaId', 'in', peloCarimbo.map(({ contaId }) => contaId)],
  ['ate', '>', peloCarimbo.map(({ conciliadoAte }) => conciliadoAte ?? '').sort()[0] ?? ''],
]
