import { type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'

/** As seções do "Financeiro dos Eventos", na ordem da tela. */
export const SECOES_DO_FINANCEIRO = [
  { valor: 'visao', rotulo: 'Visão geral' },
  { valor: 'diarias', rotulo: 'Diárias a pagar' },
  { valor: 'remessas', rotulo: 'Remessas' },
  { valor: 'faturas', rotulo: 'Faturas' },
] as const

export type SecaoDoFinanceiro = (typeof SECOES_DO_FINANCEIRO)[number]['valor']

/** Com `mes`, abre nas noites dele e nas do anterior: o que se move num mês pode ser de uma noite do outro. */
export const enderecoDoFinanceiroDosEventos = (secao: SecaoDoFinanceiro, mes?: Mes): string =>
  `/app/eventos-financeiro?secao=${secao}${mes ? `&de=${mesAnterior(mes)}-01&ate=${ultimoDiaDoMes(mes)}` : ''}`
