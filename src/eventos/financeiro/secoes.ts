import { type Dia, ehDiaIso, type Mes, mesAnterior, ultimoDiaDoMes } from '@/data/calendario/dias'

/** As seções do "Financeiro dos Eventos", na ordem da tela. */
export const SECOES_DO_FINANCEIRO = [
  { valor: 'visao', rotulo: 'Visão geral' },
  { valor: 'diarias', rotulo: 'Diárias a pagar' },
  { valor: 'remessas', rotulo: 'Remessas' },
  { valor: 'faturas', rotulo: 'Faturas' },
] as const

export type SecaoDoFinanceiro = (typeof SECOES_DO_FINANCEIRO)[number]['valor']

const periodoDe = (quando: Mes | Dia): string =>
  ehDiaIso(quando) ? `&de=${quando}` : `&de=${mesAnterior(quando)}-01&ate=${ultimoDiaDoMes(quando)}`

/**
 * Com um mês, abre nas noites dele e nas do anterior: o que se move num mês pode ser de uma noite do outro. Com um dia, nas
 * desde ele.
 */
export const enderecoDoFinanceiroDosEventos = (secao: SecaoDoFinanceiro, quando?: Mes | Dia): string =>
  `/app/eventos-financeiro?secao=${secao}${quando ? periodoDe(quando) : ''}`
