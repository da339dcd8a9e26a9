/** As seções do "Financeiro dos Eventos", na ordem da tela. */
export const SECOES_DO_FINANCEIRO = [
  { valor: 'visao', rotulo: 'Visão geral' },
  { valor: 'faturas', rotulo: 'Faturas' },
] as const

export type SecaoDoFinanceiro = (typeof SECOES_DO_FINANCEIRO)[number]['valor']
