/** As seções do "Financeiro dos Eventos", na ordem da tela. */
export const SECOES_DO_FINANCEIRO = [
  { valor: 'visao', rotulo: 'Visão geral' },
  { valor: 'diarias', rotulo: 'Diárias a pagar' },
  { valor: 'remessas', rotulo: 'Remessas' },
  { valor: 'faturas', rotulo: 'Faturas' },
] as const

export type SecaoDoFinanceiro = (typeof SECOES_DO_FINANCEIRO)[number]['valor']
