import type { Escolta } from './tipos'
import { estaNaRua } from './vocabulario'

/** Encerrada sem a baixa, o cliente que esqueceu a contra-senha, ou que não responde, não pode deixá-la aberta para sempre. */
export const aindaSeEdita = (escolta: Pick<Escolta, 'status' | 'baixa'>): boolean =>
  escolta.status === 'planejada' || estaNaRua(escolta) || (escolta.status === 'encerrada' && !escolta.baixa)

/** Só o chefe entrega e encerra: se ele adoece no caminho, ou fica sem telefone, outro da guarnição toma o lugar. */
export const DEPOIS_DA_SAIDA =
  'A missão já saiu: a guarnição, as viaturas e o dia não mudam mais. Só a função de cada um ainda muda.'

export const SO_A_BAIXA_AINDA_MUDA =
  'A missão terminou: só mudam quem dá a baixa, a contra-senha e quem acompanha pelo link.'
