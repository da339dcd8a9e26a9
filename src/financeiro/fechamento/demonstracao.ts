/*
 * Generates demonstration closings: twelve closed months, one of them with a reopening in its
 * history, and the setting that says up to which month the books are closed. The depreciation of
 * each month is worked out from the demonstration assets, which is why those have to be generated
 * earlier.
 */
import type { Ativo } from '@/almoxarifado/tipos'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mesesAtras, naManhaDe, QUEM_FATURA } from '@/faturamento/demonstracao/historia'
import { depreciacaoDoMes } from '../projecao/depreciacao'
import { FECHAMENTOS_DO_FINANCEIRO, type FechamentoFinanceiro } from './fechamentoDoMes'

/**
 * Counted in months back from today; the setting below uses the same number, so it agrees with the
 * newest closing.
 */
const MAIS_NOVO = 3
const REABERTO = 4
const FECHADOS = 12

/** Como no faturamento, os dois últimos meses ainda estão abertos. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento/fechamento', 'almoxarifado/bens'],
  gerar(hoje, acervo) {
    const ativos = acervo<Ativo>('ativos')
    const { nome: por, uid: porUid } = QUEM_FATURA
    // Runs from 3 to 14 months back.
    const fechados = Array.from({ length: FECHADOS }, (_, i) => MAIS_NOVO + i).map(atras => {
      const [mes, seguinte] = [mesesAtras(hoje, atras), mesesAtras(hoje, atras - 1)]
      // Reopened on the 14th and closed on the 15th of the following month, so the month ends up
      // closed again.
      const reabertura = { por, porUid, em: naManhaDe(`${seguinte}-14`), motivo: 'A nota da oficina chegou atrasada' }
      return documento<FechamentoFinanceiro>(FECHAMENTOS_DO_FINANCEIRO, {
        id: mes,
        concluidoPor: por,
        concluidoEm: `${seguinte}-15`,
        depreciacao: depreciacaoDoMes(ativos, mes),
        ...(atras === REABERTO && { reaberturas: [reabertura] }),
      })
    })
    return [documento('config', { id: 'dp', fechadoAte: mesesAtras(hoje, MAIS_NOVO) }), ...fechados]
  },
}
