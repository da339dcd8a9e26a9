export const DOCUMENTO_DOS_ALERTAS = 'alertasFinanceiro'

/** Só os que alguma rotina manda de verdade. */
export const OUTROS_ALERTAS = [
  {
    campo: 'reservaDeCaixa',
    nome: 'Caixa abaixo da reserva',
    explicacao: 'E-mail quando a projeção de 30 dias fura a reserva. A reserva e os endereços ficam no Fluxo de caixa.',
    quando: 'Todo dia, às 07:00',
    onde: { rotulo: 'Fluxo de caixa', caminho: '/app/tesouraria' },
  },
] as const

export type OutroAlerta = (typeof OUTROS_ALERTAS)[number]

/** O documento como está guardado: `conciliacao` só se usa depois de `normalizarAlertaDeConciliacao`. */
export type AlertasFinanceiroConfig = { id: string; conciliacao?: unknown } & {
  [Campo in OutroAlerta['campo']]?: { ativo?: boolean }
}

export const alertaLigado = (
  config: AlertasFinanceiroConfig | null | undefined,
  campo: OutroAlerta['campo'],
): boolean => config?.[campo]?.ativo !== false
