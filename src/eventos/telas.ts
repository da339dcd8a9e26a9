import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/termo/:orgId/:eventoId/:token': tela(() => import('./termo/PaginaDeAssinatura'), 'AssinarTermoPage'),
    '/termo-empresa/:orgId/:eventoId/:token': tela(() => import('./termo/PaginaDeAssinatura'), 'AssinarEmpresaPage'),
  },
  telas: {
    eventos: tela(() => import('./agenda/EventosPage'), 'EventosPage'),
    'eventos-locais': tela(() => import('./casas/EventosLocaisPage'), 'EventosLocaisPage'),
    'eventos-clientes': tela(() => import('./casas/EventosClientesPage'), 'EventosClientesPage'),
    'eventos-precos': tela(() => import('./precos/EventosPrecosPage'), 'EventosPrecosPage'),
    'eventos-rotas': tela(() => import('./rotas/EventosRotasPage'), 'EventosRotasPage'),
    prestadores: tela(() => import('./prestadores/PrestadoresPage'), 'PrestadoresPage'),
    'eventos-mensagens': tela(() => import('./ajustes/EventosMensagensPage'), 'EventosMensagensPage'),
  },
}
