import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/fatura-evento/:orgId/:faturaId/:token': tela(() => import('./faturas/FaturaEventoPage'), 'FaturaEventoPage'),
  },
  lugares: {
    relogioDeEventos: tela(() => import('./porta/EventoKioskPage'), 'EventoKioskPage'),
  },
  telas: {
    'eventos-aparelhos': tela(() => import('./aparelhos/EventosAparelhosPage'), 'EventosAparelhosPage'),
    'eventos-aovivo': tela(() => import('./aovivo/EventosAoVivoPage'), 'EventosAoVivoPage'),
    'eventos-financeiro': tela(() => import('./financeiro/EventosFinanceiroPage'), 'EventosFinanceiroPage'),
  },
}
