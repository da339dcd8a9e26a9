import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { configParaEnvio } from '../ajustes/config'
import type { AssinaturasConfig } from '../tipos'

export const lerConfig = async (banco: Pick<Banco | Transacao, 'ler'>, ambiente: string): Promise<AssinaturasConfig> =>
  configParaEnvio(await banco.ler(`orgs/${ambiente}/config/assinaturas`))
