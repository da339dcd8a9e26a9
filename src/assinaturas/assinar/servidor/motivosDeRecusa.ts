import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { comOutroNoFim } from '../../ajustes/config'
import { lerConfig } from '../../servidor/config'

/** Os que a pessoa escolhe ao recusar; o último abre o texto livre. */
export const motivosDeRecusaDo = async (banco: Pick<Banco | Transacao, 'ler'>, ambiente: string): Promise<string[]> =>
  comOutroNoFim((await lerConfig(banco, ambiente)).motivosDeRecusa)
