/*
 * Registers the TV-only strip that answers whether all posts are complete, with the collections it
 * lists and a card that is imported on demand.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeOperacao = cartoesDaArea('operacao', [
  {
    id: 'operacao-completa',
    titulo: 'A operação de hoje',
    oQueResponde: 'Todos os postos estão completos?',
    formato: 'faixa',
    soNaTv: true,
    colecoes: ['funcionarios_quadro', 'escalas', 'postos', 'pontos_do_mes'],
    cartao: tela(() => import('./CartaoOperacaoCompleta'), 'CartaoOperacaoCompleta'),
  },
])
