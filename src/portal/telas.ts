import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  pecas: { chamadosDaCentral: tela(() => import('./avisos/ChamadosDaCentral'), 'ChamadosDaCentral') },
  lugares: { portal: tela(() => import('./entrar/IrParaOPortal'), 'IrParaOPortal') },
  publicas: { '/portal/*': tela(() => import('./entrar/PortalPage'), 'PortalPage') },
  telas: {
    'portal-pedidos': tela(() => import('./pedidos/fila/PedidosDoPortalPage'), 'PedidosDoPortalPage'),
    'portal-colaborador': tela(() => import('./acessos/PortalColaboradorPage'), 'PortalColaboradorPage'),
  },
}
