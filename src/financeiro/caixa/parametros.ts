/** A chave `caixinha` de `config/dp`. */
export interface ParametrosDoCaixa {
  /** Zero: sem teto. */
  tetoCentavos: number
  /** Zero: toda diferença espera outra pessoa. */
  limiteAprovacaoCentavos: number
  contagemCega: boolean
  diasSemContarParaCobrar: number
}

/**
 * Zero is kept, since it has its own meaning; negatives, NaN and text fall back to padrao.
 */
const inteiro = (valor: unknown, padrao: number) =>
  typeof valor === 'number' && Number.isFinite(valor) && valor >= 0 ? Math.round(valor) : padrao

/**
 * The blind count is on unless false was stored explicitly.
 */
export const normalizarParametrosDoCaixa = (guardados?: Partial<ParametrosDoCaixa> | null): ParametrosDoCaixa => ({
  tetoCentavos: inteiro(guardados?.tetoCentavos, 2_000_00),
  limiteAprovacaoCentavos: inteiro(guardados?.limiteAprovacaoCentavos, 5_00),
  contagemCega: guardados?.contagemCega !== false,
  diasSemContarParaCobrar: inteiro(guardados?.diasSemContarParaCobrar, 7),
})

/**
 * Strictly above the limit, whatever the sign: with 5_00, a difference of -5_00 passes and -5_01
 * waits.
 */
export const precisaAprovacao = (diferencaCentavos: number, params: ParametrosDoCaixa): boolean =>
  Math.abs(diferencaCentavos) > params.limiteAprovacaoCentavos
