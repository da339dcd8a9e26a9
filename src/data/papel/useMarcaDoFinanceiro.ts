import { useEmpresa } from '@/sessao/empresa'
import { useCollection } from '../leituras/ganchos'
import type { MarcaDoPapel } from './layouts'
import { marcaDoPapelFinanceiro } from './papelFinanceiro'

/** A da empresa dada, ou da escolhida no topo; sem nenhuma, a da primeira. */
export function useMarcaDoFinanceiro(empresaId?: string): MarcaDoPapel {
  const { empresaSelecionada } = useEmpresa()
  const { data: empresas } = useCollection('empresas')
  return marcaDoPapelFinanceiro(empresas.find(({ id }) => id === (empresaId || empresaSelecionada)) ?? empresas[0])
}
