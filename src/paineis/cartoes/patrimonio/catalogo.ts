import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

// Leem o patrimônio inteiro: entram no painel de quem os escolhe.
export const cartoesDePatrimonio = cartoesDaArea('patrimonio', [
  {
    id: 'equipamento-previsto',
    titulo: 'Equipamento previsto × encontrado',
    oQueResponde: 'O que os contratos preveem está mesmo nos postos?',
    formato: 'medidor',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoEquipamentoPrevisto'), 'CartaoEquipamentoPrevisto'),
  },
  {
    id: 'faltas-de-equipamento',
    titulo: 'Faltas de equipamento',
    oQueResponde: 'O que falta nos postos sem explicação que ainda valha?',
    formato: 'lista',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoFaltasDeEquipamento'), 'CartaoFaltasDeEquipamento'),
  },
  {
    id: 'equipamento-na-assistencia',
    titulo: 'Equipamento na assistência',
    oQueResponde: 'Que consertos passaram do prazo, ou não têm prazo nenhum?',
    formato: 'lista',
    padraoLigado: false,
    cartao: tela(() => import('./CartaoEquipamentoNaAssistencia'), 'CartaoEquipamentoNaAssistencia'),
  },
])
