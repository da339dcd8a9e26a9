/*
 * Checks the form that explains a shortage and shapes it into the record to be saved. Each error
 * entry is false or a message, and the shaping step clamps the quantity itself: with 3 missing, 7
 * becomes 3 and NaN becomes 1.
 */
import type { Dia } from '@/data/calendario/dias'
import { dataCurtaDaFalta } from '../conferir/patrimonioFaltas'
import type { PromessaDeFalta } from '../tipos'
import type { ExplicacaoDaFalta } from './gravarPosto'

export interface FormularioDaFalta {
  quantidade: number
  motivo: string
  detalhe: string
  prazo: Dia | ''
}

const MENOR_DETALHE = 3

/**
 * Dates compare as text, which needs the year-first form. The empty deadline is tested first,
 * since '' also sorts before today and would otherwise be reported as past.
 */
export const errosDaFalta = ({ motivo, detalhe, prazo }: FormularioDaFalta, hoje: Dia, maisLonge: Dia) => ({
  detalhe:
    motivo === 'outro' &&
    detalhe.trim().length < MENOR_DETALHE &&
    'Em "Outro", explique em uma linha — senão ninguém entende daqui a um mês.',
  prazo:
    (!prazo && 'Diga até quando chega.') ||
    (prazo < hoje && 'O prazo não pode ser no passado.') ||
    (prazo > maisLonge && `O prazo mais longo que o sistema aceita é ${dataCurtaDaFalta(maisLonge, hoje)}.`),
})

/** A quantidade fica entre um e o que falta. */
export const explicacaoDaFalta = (
  { quantidade, motivo, detalhe, prazo }: FormularioDaFalta,
  falta: number,
  adiada: Pick<PromessaDeFalta, 'id' | 'adiamentos'> | null,
): ExplicacaoDaFalta => ({
  quantidade: Math.min(Math.max(1, Math.trunc(quantidade) || 0), Math.max(1, falta)),
  motivo,
  detalhe: detalhe.trim() || null,
  prazo,
  ...(adiada && { renovadaDe: adiada.id, adiamentos: (adiada.adiamentos ?? 0) + 1 }),
})
