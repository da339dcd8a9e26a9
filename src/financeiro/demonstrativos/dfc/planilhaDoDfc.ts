/*
 * Defines the cash report's value fields, shared by screen and spreadsheet, and turns the months
 * into named CSV rows.
 */
import { centavosParaCsv } from '@/data/csv/csv'
import type { ResumoDoDfc } from '../resumos/montarDfc'

export const CAMPOS_DO_DFC = [
  { campo: 'recebidoCentavos', rotulo: 'Recebido', noCsv: 'Recebido_R$' },
  { campo: 'pagoOperacionalCentavos', rotulo: 'Pago na operação', noCsv: 'Pago_Operacional_R$' },
  { campo: 'geracaoOperacionalCentavos', rotulo: 'Geração operacional', noCsv: 'Geracao_Operacional_R$' },
  { campo: 'investimentoCentavos', rotulo: 'Investimento', noCsv: 'Investimento_R$' },
  { campo: 'financiamentoCentavos', rotulo: 'Financiamento', noCsv: 'Financiamento_R$' },
  { campo: 'variacaoCentavos', rotulo: 'Variação de caixa', noCsv: 'Variacao_de_Caixa_R$' },
] as const

/**
 * Months must arrive in order, as the name takes the first and last: 2024-01 to 2024-03 gives
 * `DFC_2024-01_a_2024-03`. There is no totals row.
 */
export const planilhaDoDfc = ({ meses }: ResumoDoDfc) => ({
  nome: `DFC_${meses[0]?.mes}_a_${meses.at(-1)?.mes}`,
  linhas: meses.map(mes => ({
    Mes: mes.mes,
    ...Object.fromEntries(CAMPOS_DO_DFC.map(({ campo, noCsv }) => [noCsv, centavosParaCsv(mes[campo])])),
  })),
})
