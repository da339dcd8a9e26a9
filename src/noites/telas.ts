import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  publicas: {
    '/fatura-evento/:orgId/:faturaId/:token': tela(() => import('./faturas/FaturaEventoPage'), 'FaturaEventoPage'),
  },
  telas: {
    'eventos-financeiro': tela(() => import('./financeiro/EventosFinanceiroPage'), 'EventosFinanceiroPage'),
  },
}
