import type { LinhaDoCatalogo } from '../quadro/cartao'

/** Quem trabalha, onde e para quem: nenhum cartão que dependa disto se mostra sem o ler inteiro. */
export const DOS_CADASTROS: LinhaDoCatalogo['colecoes'] = [
  'funcionarios_quadro',
  'escalas',
  'postos',
  'clientes',
  'empresas',
  'contratos',
]

/** O que se lê para saber quem chegou e quem tem por que não vir. */
export const DA_PRESENCA: LinhaDoCatalogo['colecoes'] = [
  ...DOS_CADASTROS,
  'pontos_do_mes',
  'pontos_da_virada',
  'ocorrencias_do_ponto',
  'frequencia_ajustes',
  'ferias',
  'config',
]
