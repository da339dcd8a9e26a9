import { useAuth } from '@/sessao/contexto'
import { podeFazer } from '@/sessao/permissoes/decidir'

/** O que esta pessoa faz na fila, além de a ver. */
export function usePodeNosPedidos() {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const pode = (acao: string) => isSuperAdmin || podeFazer(role, acao, permissoes ?? undefined)
  return {
    ver: pode('portalPedidosVer'),
    responder: pode('portalPedidosResponder'),
    configurar: pode('portalPedidosConfigurar'),
  }
}
