import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/fatura-evento/:orgId/:faturaId/:token': tela(() => import('./faturas/FaturaEventoPage'), 'FaturaEventoPage'),
    '/relatorio-noite/:orgId/:eventoId/:token': tela(
      () => import('./relatorio/RelatorioNoitePage'),
      'RelatorioNoitePage',
    ),
  },
  lugares: {
    relogioDeEventos: tela(() => import('./porta/EventoKioskPage'), 'EventoKioskPage'),
  },
  telas: {
    'eventos-aparelhos': tela(() => import('./aparelhos/EventosAparelhosPage'), 'EventosAparelhosPage'),
    'eventos-aovivo': tela(() => import('./aovivo/EventosAoVivoPage'), 'EventosAoVivoPage'),
    'eventos-campo': tela(() => import('./campo/EventosCampoPage'), 'EventosCampoPage'),
    'eventos-campo-relatorio': tela(() => import('./relatorio/RelatoriosDaNoitePage'), 'RelatoriosDaNoitePage'),
    'eventos-campo-rota': tela(() => import('./rota/RotaDaNoitePage'), 'RotaDaNoitePage'),
    'eventos-checkin': tela(() => import('./checkin/EventoCheckinPage'), 'EventoCheckinPage'),
    'eventos-financeiro': tela(() => import('./financeiro/EventosFinanceiroPage'), 'EventosFinanceiroPage'),
  },
}
