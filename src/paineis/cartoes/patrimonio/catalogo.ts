import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea, type LinhaDoCatalogo } from '../../quadro/cartao'

const DOS_POSTOS: LinhaDoCatalogo['colecoes'] = ['ativos', 'postos', 'contratos']

// Leem o patrimônio inteiro: entram no painel de quem os escolhe.
export const cartoesDePatrimonio = cartoesDaArea('patrimonio', [
  {
    id: 'equipamento-previsto',
    titulo: 'Equipamento previsto × encontrado',
    oQueResponde: 'O que os contratos preveem está mesmo nos postos?',
    formato: 'medidor',
    colecoes: DOS_POSTOS,
    padraoLigado: false,
    cartao: tela(() => import('./CartaoEquipamentoPrevisto'), 'CartaoEquipamentoPrevisto'),
  },
  {
    id: 'faltas-de-equipamento',
    titulo: 'Faltas de equipamento',
    oQueResponde: 'O que falta nos postos sem explicação que ainda valha?',
    formato: 'lista',
    colecoes: [...DOS_POSTOS, 'ativos_faltas'],
    padraoLigado: false,
    cartao: tela(() => import('./CartaoFaltasDeEquipamento'), 'CartaoFaltasDeEquipamento'),
  },
  {
    id: 'equipamento-na-assistencia',
    titulo: 'Equipamento na assistência',
    oQueResponde: 'Que consertos passaram do prazo, ou não têm prazo nenhum?',
    formato: 'lista',
    colecoes: [...DOS_POSTOS, 'patrimonio_os'],
    padraoLigado: false,
    cartao: tela(() => import('./CartaoEquipamentoNaAssistencia'), 'CartaoEquipamentoNaAssistencia'),
  },
])
