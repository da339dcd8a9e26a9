/*
 * Derives ready-made lists of pieces from the card catalogue, so a template follows the
 * catalogue's order and its default-on flags instead of keeping ids of its own. The lists are
 * computed once, when the module loads.
 */
import { type AreaDoCartao, GrupoDeCartoes } from '../quadro/cartao'
import { catalogoDoPainel } from '../quadro/catalogo'
import { type ModeloDePainel, pecaDoCartao } from './pecas'

/**
 * The cut comes after the conversion, so a card that yields no piece does not use up a place. With
 * no limit given, the slice takes everything.
 */
const pecasDaArea = (area: AreaDoCartao, quantas = Number.POSITIVE_INFINITY) =>
  catalogoDoPainel
    .filter(cartao => cartao.area === area && cartao.padraoLigado)
    .flatMap(({ id }) => pecaDoCartao(id, GrupoDeCartoes[area]))
    .slice(0, quantas)

/**
 * The order of the spreads is the order on the panel. The last template caps each area, so it has
 * at most 4 + 6 + 2 = 12 pieces.
 */
export const modelosDePainel: readonly ModeloDePainel[] = [
  {
    id: 'operacao',
    nome: 'Operação do dia',
    paraQuem: 'Para quem cuida dos postos: quem falta, quem atrasou e as rondas.',
    pecas: [...pecasDaArea('operacao'), ...pecasDaArea('ponto'), ...pecasDaArea('rondas')],
  },
  {
    id: 'dp',
    nome: 'Departamento pessoal',
    paraQuem: 'Para o RH: prazos, férias, experiências e o ponto do mês.',
    pecas: [...pecasDaArea('dp'), ...pecasDaArea('ponto')],
  },
  {
    id: 'financeiro',
    nome: 'Financeiro',
    paraQuem: 'Para quem cobra e paga: o que vence, quem deve e o caixa.',
    pecas: pecasDaArea('financeiro'),
  },
  {
    id: 'diretoria',
    nome: 'Diretoria',
    paraQuem: 'Para o dono: pouco de cada assunto.',
    pecas: [...pecasDaArea('operacao', 4), ...pecasDaArea('financeiro', 6), ...pecasDaArea('dp', 2)],
  },
]
