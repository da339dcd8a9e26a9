import type { Empresa } from '@/cadastro/tipos'
import { situacaoDoS1000 } from '../../mes/situacaoDoS1000'
import { useTabelasDoEmpregador } from '../cadastro/useTabelasDoEmpregador'

/** O S-1000 de uma filial é o da matriz. */
export function useEmpregador({ id, esocial }: Empresa, ambiente: string | null) {
  const { data, carregando, erro } = useTabelasDoEmpregador(esocial?.filialDe || id)
  return { lido: !carregando && !erro, s1000: situacaoDoS1000(data, ambiente, esocial?.jaNoGoverno) }
}
