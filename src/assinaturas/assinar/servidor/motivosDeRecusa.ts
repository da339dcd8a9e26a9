import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { comOutroNoFim, configParaEnvio } from '../../ajustes/config'

/** Os que a pessoa escolhe ao recusar; o último abre o texto livre. */
export const motivosDeRecusaDo = async (banco: Pick<Banco | Transacao, 'ler'>, ambiente: string): Promise<string[]> =>
  comOutroNoFim(configParaEnvio(await banco.ler(`orgs/${ambiente}/config/assinaturas`)).motivosDeRecusa)
