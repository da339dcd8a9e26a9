/*
 * Declares the cards of the 'dp' area as plain data handed to cartoesDaArea. Each entry joins the
 * question the card answers, its format and its defaults to a component behind a dynamic import,
 * so listing a card here does not load its module.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

/**
 * The string given to tela repeats the name exported by the imported module; rename both together.
 * separaPorEmpresa is false for the deadlines card, whose numbers come from a server answer
 * requested with the day alone, not from the panel's employees.
 */
export const cartoesDeDp = cartoesDaArea('dp', [
  {
    id: 'fora-hoje',
    titulo: 'Fora hoje',
    oQueResponde: 'Quem está ausente hoje, e que postos ficaram sem cobrir?',
    formato: 'grafico',
    cartao: tela(() => import('./CartaoForaHoje'), 'CartaoForaHoje'),
  },
  {
    id: 'prazos-do-dp',
    titulo: 'Prazos do DP',
    oQueResponde: 'Que prazos da lei venceram ou vencem logo?',
    formato: 'grafico',
    separaPorEmpresa: false,
    cartao: tela(() => import('./CartaoPrazosDoDp'), 'CartaoPrazosDoDp'),
  },
  {
    id: 'documentos-vencidos',
    titulo: 'Documentos vencidos',
    oQueResponde: 'Quem está com a carteira de vigilante, o curso ou o exame vencido?',
    formato: 'lista',
    padraoPapeis: ['Admin', 'RH'],
    cartao: tela(() => import('./CartaoDocumentosVencidos'), 'CartaoDocumentosVencidos'),
  },
  {
    id: 'pedidos-do-portal',
    titulo: 'Pedidos do portal',
    oQueResponde: 'O que os colaboradores pediram e ainda espera resposta?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoPedidosDoPortal'), 'CartaoPedidosDoPortal'),
  },
  {
    id: 'experiencia-vencendo',
    titulo: 'Experiência vencendo',
    oQueResponde: 'Que contratos de experiência pedem uma decisão?',
    formato: 'lista',
    padraoPapeis: ['Admin', 'RH'],
    cartao: tela(() => import('./CartaoExperienciaVencendo'), 'CartaoExperienciaVencendo'),
  },
  {
    id: 'ferias',
    titulo: 'Férias',
    oQueResponde: 'Quem está de férias, e quem sai nos próximos dias?',
    formato: 'lista',
    cartao: tela(() => import('./CartaoFerias'), 'CartaoFerias'),
  },
  {
    id: 'cota-de-aprendiz',
    titulo: 'Cota de aprendiz',
    oQueResponde: 'A empresa tem os aprendizes que a lei pede?',
    formato: 'medidor',
    padraoLigado: false,
    padraoPapeis: ['Admin', 'RH'],
    cartao: tela(() => import('./CartaoCotaDeAprendiz'), 'CartaoCotaDeAprendiz'),
  },
])
