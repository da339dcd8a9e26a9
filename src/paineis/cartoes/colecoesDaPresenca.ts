import type { LinhaDoCatalogo } from '../quadro/cartao'

/** O que se lê para saber quem chegou. */
export const DA_PRESENCA: LinhaDoCatalogo['colecoes'] = ['funcionarios_quadro', 'escalas', 'postos', 'pontos_do_mes']
