/*
 * Maps the shell's screen, place, piece and public route keys to this folder's components, each
 * behind a dynamic import so its module is not loaded together with this one.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'central-contador': tela(() => import('./ativar/CentralDoContadorPage'), 'CentralDoContadorPage'),
  },
  lugares: { contador: tela(() => import('./entrar/CascaDoContador'), 'CascaDoContador') },
  pecas: {
    travaDoContador: tela(() => import('./trava/TravaDoContador'), 'TravaDoContador'),
    pedidoAoContador: tela(() => import('./pedidos/JanelaDoPedido'), 'JanelaDoPedido'),
    pedidosAoContador: tela(() => import('./pedidos/JanelaMeusPedidos'), 'JanelaMeusPedidos'),
  },
  publicas: {
    '/contador/convite/:token': tela(() => import('./convidar/ConviteDoContadorPage'), 'ConviteDoContadorPage'),
  },
}
