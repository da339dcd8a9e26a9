import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { soVeParteDoGasto } from './limites/avisosDePagamentoPorLimite'

/** Os bens e o orçamento são do grupo. Onde só há uma empresa, o cabeçalho a escolhe sozinho, e ela é o grupo. */
export function useVeOGrupoInteiro(): boolean {
  const { ator } = useAuth()
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  return !!ator && !soVeParteDoGasto(ator) && (!empresaSelecionada || empresasVisiveis.length === 1)
}
