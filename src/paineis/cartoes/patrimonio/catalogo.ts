import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDePatrimonio = cartoesDaArea('patrimonio', [
  {
    id: 'equipamento-previsto',
    titulo: 'Equipamento previsto × encontrado',
    oQueResponde: 'O que os contratos preveem está mesmo nos postos?',
    formato: 'medidor',
    colecoes: ['ativos'],
    cartao: tela(() => import('./CartaoEquipamentoPrevisto'), 'CartaoEquipamentoPrevisto'),
  },
  {
    id: 'faltas-de-equipamento',
    titulo: 'Faltas de equipamento',
    oQueResponde: 'O que falta nos postos sem explicação que ainda valha?',
    formato: 'lista',
    colecoes: ['ativos', 'ativos_faltas'],
    cartao: tela(() => import('./CartaoFaltasDeEquipamento'), 'CartaoFaltasDeEquipamento'),
  },
  {
    id: 'equipamento-na-assistencia',
    titulo: 'Equipamento na assistência',
    oQueResponde: 'Que consertos passaram do prazo, ou não têm prazo nenhum?',
    formato: 'lista',
    colecoes: ['patrimonio_os', 'ativos'],
    cartao: tela(() => import('./CartaoEquipamentoNaAssistencia'), 'CartaoEquipamentoNaAssistencia'),
  },
])
