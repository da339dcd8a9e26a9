/*
 * Maps public paths, a place and screen keys to the pages that serve them. Every page is handed to
 * tela as a function wrapping a dynamic import, so listing it here does not load its module. The
 * second argument repeats the name the module exports, and the two must change together.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

/**
 * One value shared by several "eventos-campo" keys below. The "relatorio" and "rota" keys have the
 * same prefix but point to pages of their own.
 */
const appDeEventos = tela(() => import('./campo/EventosCampoPage'), 'EventosCampoPage')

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
    'eventos-campo': appDeEventos,
    'eventos-campo-agenda': appDeEventos,
    'eventos-campo-bi': appDeEventos,
    'eventos-campo-criar': appDeEventos,
    'eventos-campo-escala': appDeEventos,
    'eventos-campo-ocorrencias': appDeEventos,
    'eventos-campo-ordem-chegada': appDeEventos,
    'eventos-campo-relatorio': tela(() => import('./relatorio/RelatoriosDaNoitePage'), 'RelatoriosDaNoitePage'),
    'eventos-campo-rosto': appDeEventos,
    'eventos-campo-rota': tela(() => import('./rota/RotaDaNoitePage'), 'RotaDaNoitePage'),
    'eventos-campo-termo': appDeEventos,
    'eventos-checkin': tela(() => import('./checkin/EventoCheckinPage'), 'EventoCheckinPage'),
    'eventos-financeiro': tela(() => import('./financeiro/EventosFinanceiroPage'), 'EventosFinanceiroPage'),
  },
}
