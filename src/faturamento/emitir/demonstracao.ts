/*
 * Seeds one counter per company present in the sample invoices, so it has to run after
 * 'faturamento', which it names in `depoisDe`.
 */
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Fatura } from '../tipos'
import { contadorDasFaturas } from './contadorDasFaturas'

/** A próxima fatura de cada empresa continua de onde os exemplos pararam. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['faturamento'],
  gerar: (_, acervo) =>
    [...agruparPor(acervo<Fatura>('faturas'), ({ empresaId }) => empresaId)].map(([empresaId, faturas]) => {
      const [colecao, id] = contadorDasFaturas(empresaId)
      // A missing or unreadable number counts as 0, never as NaN.
      return documento(colecao, { id, ultimo: Math.max(...faturas.map(({ numero }) => Number(numero) || 0)) })
    }),
}
