import type { Empresa } from '@/cadastro/tipos'
import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { useEmpresa } from '@/sessao/empresa'
import { marcaDoPapelFinanceiro } from './convencoes'

/** A da empresa escolhida no topo; sem escolha, a da primeira. */
export function useMarcaDoFinanceiro(): MarcaDoPapel {
  const { empresaSelecionada } = useEmpresa()
  const { data: empresas } = useCollection<Empresa>('empresas')
  return marcaDoPapelFinanceiro(empresas.find(({ id }) => id === empresaSelecionada) ?? empresas[0])
}
