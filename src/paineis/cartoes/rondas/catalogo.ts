import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea, type LinhaDoCatalogo } from '../../quadro/cartao'

/** De que empresa é cada posto. */
const DO_RECORTE: LinhaDoCatalogo['colecoes'] = ['postos', 'contratos']

export const cartoesDeRondas = cartoesDaArea('rondas', [
  {
    id: 'rondas-de-hoje',
    titulo: 'Rondas de hoje',
    oQueResponde: 'Como vão as voltas programadas para hoje?',
    formato: 'grafico',
    colecoes: ['rondas', 'rondas_sem_trilha', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoRondasDeHoje'), 'CartaoRondasDeHoje'),
  },
  {
    id: 'voltas-atrasadas',
    titulo: 'Voltas atrasadas',
    oQueResponde: 'Que voltas já deviam ter começado, e quais ficaram abertas?',
    formato: 'lista',
    colecoes: ['rondas', 'rondas_sem_trilha', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoVoltasAtrasadas'), 'CartaoVoltasAtrasadas'),
  },
  {
    id: 'baseamento-da-noite',
    titulo: 'Baseamento da noite',
    oQueResponde: 'Quanto da noite passada as viaturas estiveram no ponto base?',
    formato: 'grafico',
    colecoes: ['rondas_resumos', 'clientes', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoBaseamentoDaNoite'), 'CartaoBaseamentoDaNoite'),
  },
  {
    id: 'proximo-baseamento',
    titulo: 'Próximo baseamento',
    oQueResponde: 'Que janela de ponto base abre a seguir?',
    formato: 'numero',
    colecoes: ['rondas', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoProximoBaseamento'), 'CartaoProximoBaseamento'),
  },
  {
    id: 'rotas-de-supervisao',
    titulo: 'Rotas de supervisão hoje',
    oQueResponde: 'Que supervisores já saíram, e o que falta nas visitas deles?',
    formato: 'lista',
    colecoes: ['rotas_visitas', 'visitas_execucoes', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoRotasDeSupervisao'), 'CartaoRotasDeSupervisao'),
  },
  {
    id: 'checklist-de-hoje',
    titulo: 'Checklist de hoje',
    oQueResponde: 'Que checklists faltam hoje, e que correções estão atrasadas?',
    formato: 'lista',
    colecoes: ['checklists', 'checklists_execucoes', 'checklists_acoes', ...DO_RECORTE],
    cartao: tela(() => import('./CartaoChecklistDeHoje'), 'CartaoChecklistDeHoje'),
  },
])
