import { diasAte } from '../envelope/guarda'
import type { Lixeira } from '../tipos'

/** Os dias até se apagar de vez. O relógio da tela anda aos poucos, e a exclusão pode ser mais nova do que ele. */
export const diasQueRestam = (lixeira: Pick<Lixeira, 'em' | 'apagarEm'> | null | undefined, agora: string): number =>
  lixeira ? diasAte(lixeira.apagarEm, agora > lixeira.em ? agora : lixeira.em) : 0
