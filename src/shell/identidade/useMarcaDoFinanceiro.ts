import { useCollection } from '@/data/leituras/ganchos'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { marcaDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { paraComparar } from '@/data/texto/basico'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { limitesDe } from '@/sessao/permissoes/limites'
import { identidadePadrao } from './identidade'
import { useIdentidadeVisual } from './useIdentidadeVisual'

/**
 * A marca de um papel que soma ou lista: a da empresa de que ele trata, que é a escolhida no topo se ninguém disser outra. O que é
 * de várias ("") sai em nome do grupo, sem o CNPJ de nenhuma. O que é do grupo inteiro (nulo) é dele também para quem só vê uma.
 */
export function useMarcaDoFinanceiro(empresaId?: string | null): MarcaDoPapel {
  const { ator } = useAuth()
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  const { data: empresas } = useCollection('empresas')
  const { nomeExibicao, nomeDaEmpresa } = useIdentidadeVisual()

  const veTodas = !ator || !limitesDe(ator).empresas.length
  const deTodas = veTodas || empresaId === null
  const unica = empresasVisiveis.length === 1 && (veTodas || empresaId !== null) ? empresasVisiveis[0]!.id : ''
  const pedida = (empresaId === undefined ? empresaSelecionada : empresaId) || unica
  const empresa = empresas.find(({ id }) => id === pedida)
  if (empresa) return marcaDoPapelFinanceiro(empresa)

  // Enquanto ninguém digita o nome do grupo, mostra-se o de uma das empresas, que pode nem ser das que a pessoa vê, ou o do sistema.
  const deOutrem = [identidadePadrao.nomeExibicao, nomeDaEmpresa, ...empresas.map(({ nome }) => nome)].map(paraComparar)
  if (!deOutrem.includes(paraComparar(nomeExibicao))) return marcaDoPapelFinanceiro({ nome: nomeExibicao })
  return marcaDoPapelFinanceiro({ nome: deTodas ? 'Todas as empresas do grupo' : 'Uma parte do grupo' })
}
