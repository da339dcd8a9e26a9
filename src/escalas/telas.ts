import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    'agenda-escala': tela(() => import('./agenda/AgendaEscalasPage'), 'AgendaEscalasPage'),
    postos: tela(() => import('./postos/PostosPage'), 'PostosPage'),
  },
  pecas: { avisoDaJornada: tela(() => import('./conferir/AvisoDaJornadaNaTroca'), 'AvisoDaJornadaNaTroca') },
}
