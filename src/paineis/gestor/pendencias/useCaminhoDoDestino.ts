import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { caminhoDoDestino } from '../cobranca'

/** O caminho de um destino, ou nulo: o que não é seguro, e a tela que esta pessoa não abre, não viram link. */
export function useCaminhoDoDestino() {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return (destino: unknown): string | null => {
    const caminho = caminhoDoDestino(destino)
    const tela = caminho?.slice('/app/'.length).split('?')[0] ?? ''
    return podeAbrir(role, tela, permissoes, isSuperAdmin) ? caminho : null
  }
}
