/*
 * Declares the cards of the "rondas" area: each entry joins an id, a title, the question the card
 * answers and a format to the component that draws it. Components are given through functions
 * around a dynamic import, so listing a card does not itself load its module.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

/**
 * The string after each import must match the name that module exports. The titles here are
 * separate from those the cards draw: the supervision card, for example, adds its own count.
 */
export const cartoesDeRondas = cartoesDaArea('rondas', [
  {
    id: 'rondas-de-hoje',
    titulo: 'Rondas de hoje',
    oQueResponde: 'Como vão as voltas programadas para hoje?',
    formato: 'grafico',
    cartao: tela(() => import('./CartaoRondasDeHoje'), 'CartaoRondasDeHoje'),
  },
  {
    id: 'voltas-atrasadas',
    titulo: 'Voltas atrasadas',
    oQueResponde: 'Que voltas já deviam ter começado, e quais ficaram abertas?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoVoltasAtrasadas'), 'CartaoVoltasAtrasadas'),
  },
  {
    id: 'baseamento-da-noite',
    titulo: 'Baseamento da noite',
    oQueResponde: 'Quanto da noite passada as viaturas estiveram no ponto base?',
    formato: 'grafico',
    cartao: tela(() => import('./CartaoBaseamentoDaNoite'), 'CartaoBaseamentoDaNoite'),
  },
  {
    id: 'proximo-baseamento',
    titulo: 'Próximo baseamento',
    oQueResponde: 'Que janela de ponto base abre a seguir?',
    formato: 'numero',
    cartao: tela(() => import('./CartaoProximoBaseamento'), 'CartaoProximoBaseamento'),
  },
  {
    id: 'rotas-de-supervisao',
    titulo: 'Rotas de supervisão hoje',
    oQueResponde: 'Que supervisores já saíram, e o que falta nas visitas deles?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoRotasDeSupervisao'), 'CartaoRotasDeSupervisao'),
  },
  {
    id: 'checklist-de-hoje',
    titulo: 'Checklist de hoje',
    oQueResponde: 'Que checklists faltam hoje, e que correções estão atrasadas?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoChecklistDeHoje'), 'CartaoChecklistDeHoje'),
  },
])
