import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import { situacaoDoS1000 } from '../../mes/situacaoDoS1000'
import { useTabelasDoEmpregador } from '../cadastro/useTabelasDoEmpregador'

/** O S-1000 de uma filial é o da matriz: quem não alcança a matriz não sabe dele. */
export function useEmpregador({ id, esocial }: Empresa, ambiente: string | null) {
  const donaId = esocial?.filialDe || id
  const empresas = useCollection('empresas')
  const dona = empresas.data.find(empresa => empresa.id === donaId)
  const { data, carregando, erro } = useTabelasDoEmpregador(donaId)
  const jaNoGoverno = esocial?.jaNoGoverno ?? dona?.esocial?.jaNoGoverno
  return { lido: !!dona && !carregando && !erro, s1000: situacaoDoS1000(data, ambiente, jaNoGoverno) }
}
