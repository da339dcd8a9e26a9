/*
 * Demonstration payment settings for two companies, built from the given day and written after the
 * `cadastro` part. Neither has vacation or termination rules, and SERVICOS has no
 * thirteenth-salary dates either.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Dia } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { VersaoDosDias } from './diasDePagamento'

function gerar(hoje: Dia) {
  // Starts in January of the year before: with `hoje` in 2026, it is "2025-01".
  const comum = { aPartirDe: `${Number(hoje.slice(0, 4)) - 1}-01`, adiantamento: { dia: 20 } }
  const diasDePagamento: Record<string, VersaoDosDias[]> = {
    [VIGILANCIA]: [{ ...comum, salario: { forma: 'diaUtil', n: 5 }, decimo: { primeira: '11-30', segunda: '12-20' } }],
    [SERVICOS]: [{ ...comum, salario: { forma: 'diaFixo', dia: 5 } }],
  }
  return [documento('config', { id: 'dp', diasDePagamento, risco: { baseInsalubridade: 'piso-categoria' } })]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro'], gerar }
