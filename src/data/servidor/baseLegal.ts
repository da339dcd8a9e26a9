import type { Banco } from '@nuvem/servidor/banco'
import { baseComPublicadas, type LinhaPublicada, linhasGlobaisDaBase } from '../base/fonte'
import type { BaseParaCalculo } from '../base/linhas'

/**
 * A mesma base que as páginas do ambiente leem. O servidor atende a vários de uma vez: lê-se uma vez por pedido, e ela vai
 * de argumento a cada conta.
 */
export async function baseDoAmbiente(banco: Pick<Banco, 'buscar'>, ambiente: string): Promise<BaseParaCalculo> {
  const publicadas = await banco.buscar<LinhaPublicada>('fiscal_global_valores')
  return baseComPublicadas(linhasGlobaisDaBase(publicadas, ambiente))
}
