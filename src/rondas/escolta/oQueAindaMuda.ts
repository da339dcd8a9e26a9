import type { Escolta } from './tipos'
import { estaNaRua } from './vocabulario'

/** Encerrada sem a baixa, o cliente que esqueceu a contra-senha, ou que não responde, não pode deixá-la aberta para sempre. */
export const aindaSeEdita = (escolta: Pick<Escolta, 'status' | 'baixa'>): boolean =>
  escolta.status === 'planejada' || estaNaRua(escolta) || (escolta.status === 'encerrada' && !escolta.baixa)

export const SO_A_BAIXA_AINDA_MUDA =
  'A missão terminou: só mudam quem dá a baixa, a contra-senha e quem acompanha pelo link.'
