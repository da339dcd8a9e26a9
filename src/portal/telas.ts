/*
 * Declares the screens this area contributes to the application, grouped by the kind of place they
 * fill. Each entry pairs a dynamic import with the name of the component to take from that module,
 * so a screen's code is not requested until its import function is called.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * Partial lets the area fill just some of the groups. The second argument of tela has to match an
 * export of the imported module, so renaming a component means changing it here too.
 */
export const sala: Partial<Salas> = {
  pecas: {
    chamadosDaCentral: tela(() => import('./campo/ChamadosDaCentral'), 'ChamadosDaCentral'),
    barraDoCampo: tela(() => import('./campo/BarraDoCampo'), 'BarraDoCampo'),
    marcaDoCampo: tela(() => import('./campo/MarcaDoCampo'), 'MarcaDoCampo'),
  },
  lugares: {
    portal: tela(() => import('./entrar/IrParaOPortal'), 'IrParaOPortal'),
    meuEspelho: tela(() => import('./proprio/MeuEspelhoPage'), 'MeuEspelhoPage'),
  },
  publicas: { '/portal/*': tela(() => import('./entrar/PortalPage'), 'PortalPage') },
  telas: {
    campo: tela(() => import('./campo/inicio/AppCampoPage'), 'AppCampoPage'),
    'aparencia-campo': tela(() => import('./campo/aparencia/AparenciaDoAppPage'), 'AparenciaDoAppPage'),
    'meu-holerite': tela(() => import('./proprio/MeuHoleritePage'), 'MeuHoleritePage'),
    'minha-escala': tela(() => import('./proprio/MinhaEscalaPage'), 'MinhaEscalaPage'),
    'portal-equipe': tela(() => import('./cliente/equipe/PortalEquipePage'), 'PortalEquipePage'),
    'portal-eventos': tela(() => import('./cliente/eventos/PortalEventosPage'), 'PortalEventosPage'),
    'portal-rondas': tela(() => import('./cliente/rondas/PortalRondasPage'), 'PortalRondasPage'),
    'portal-pedidos': tela(() => import('./pedidos/fila/PedidosDoPortalPage'), 'PedidosDoPortalPage'),
    'portal-colaborador': tela(() => import('./acessos/PortalColaboradorPage'), 'PortalColaboradorPage'),
  },
}
