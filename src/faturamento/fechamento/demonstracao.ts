/*
 * Supplies demonstration data in which one billing month is already closed. The settings document
 * and the month's own record are built from the same act, so the month, the author and the instant
 * agree in both.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { AlcadaDoFaturamento } from '../aprovar/tipos'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '../demonstracao/historia'
import type { FechamentoDoFaturamentoNoMes } from './controle'

const ALCADA: AlcadaDoFaturamento = {
  'cancelar-fatura': 50_000_00,
  'nota-de-credito': 1_000_00,
  desconto: 500_00,
  'cancelar-nfse': 50_000_00,
  'liberar-triagem': 50_000_00,
}

/** Os dois últimos meses ainda estão abertos. */
export const parte: ParteDaDemonstracao = {
  gerar(hoje) {
    // The closing happens the month after the closed one ends: with today in 2026-11, the closed
    // month is 2026-08 and the act is dated 2026-09-12, which leaves 2026-09 and 2026-10 open.
    const mes = mesesAtras(hoje, 3)
    const em = naManhaDe(`${mesesAtras(hoje, 2)}-12`)
    const { nome: por, uid: porUid } = QUEM_FATURA
    const ato = { acao: 'fechar', por, porUid } as const
    const faturamento: FechamentoDoFaturamentoNoMes = {
      estado: 'fechado',
      atualizadoPor: por,
      atualizadoEm: em,
      fechadoPor: por,
      fechadoPorUid: porUid,
      fechadoEm: em,
      trilha: [{ ...ato, em }],
    }
    const fechamento = { fechadoAte: mes, fechando: null, ultimo: { ...ato, mes, em: new Date(em) } }
    return [
      documento('config', { id: 'faturamento', alcada: ALCADA, fechamento }),
      documento('financeiro_fechamentos', { id: mes, faturamento }),
    ]
  },
}
