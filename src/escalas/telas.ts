/*
 * Registers the schedule screens, and one piece used by other areas, under the keys the shell
 * looks up. Each import sits inside a function, so its code loads on demand, and the string must
 * match the module's exported name.
 */
import { type Salas, tela } from '@/shell/inicio/salas'

export const sala: Partial<Salas> = {
  telas: {
    escalas: tela(() => import('./lotar/EscalasPage'), 'EscalasPage'),
    'extras-a-pagar': tela(() => import('./extras/ExtrasAPagarPage'), 'ExtrasAPagarPage'),
    'relatorios-escala': tela(() => import('./relatorios/tela/RelatoriosDaEscalaPage'), 'RelatoriosDaEscalaPage'),
    'valores-do-extra': tela(() => import('./extras/ValoresDoExtraPage'), 'ValoresDoExtraPage'),
    'agenda-escala': tela(() => import('./agenda/AgendaEscalasPage'), 'AgendaEscalasPage'),
    postos: tela(() => import('./postos/PostosPage'), 'PostosPage'),
  },
  pecas: { avisoDaJornada: tela(() => import('./conferir/AvisoDaJornadaNaTroca'), 'AvisoDaJornadaNaTroca') },
}
