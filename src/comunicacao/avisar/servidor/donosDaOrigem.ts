import type { DadosCrus } from '@nuvem/comum/valores'
import type { Banco } from '@nuvem/servidor/banco'
import type { ColecaoConhecida } from '@/sessao/permissoes/dados'
import { type DonosDoRegistro, donosDoRegistro } from '@/sessao/permissoes/limites'

/** O registro de que um envio fala: quem só alcança alguns vê no histórico os envios desses, e mais nenhum. */
export interface OrigemDoEnvio {
  colecao: ColecaoConhecida
  id: string
}

export async function donosDaOrigem(
  banco: Banco,
  ambiente: string,
  origem: OrigemDoEnvio | undefined,
): Promise<{ donos?: DonosDoRegistro }> {
  const lido = origem && (await banco.ler<DadosCrus>(`orgs/${ambiente}/${origem.colecao}/${origem.id}`))
  if (!lido) return {}
  const { id, ...dados } = lido
  return { donos: donosDoRegistro(origem.colecao, { id, dados }) }
}
