/*
 * Checks a rubrica of unknown shape against the natureza it came with, and cuts a rubrica down to
 * a bounded copy. The check is a type guard, and the copy relies on it: it trims the three strings
 * without testing them again.
 */
import type { NaturezaDoLancamento } from './naturezas'
import type { RubricaDoLancamento } from './tipos'

const CLASSES_DE_RUBRICA = [
  'gratificacao',
  'premio',
  'reembolso',
  'descontoAvulso',
  'descontoSalarial',
] as const satisfies NaturezaDoLancamento[]

export type ClasseDeRubrica = (typeof CLASSES_DE_RUBRICA)[number]

/**
 * Just undefined counts as absent: null, 0, negatives, NaN and Infinity all fail.
 */
const ausenteOuPositivo = (valor: unknown) => valor === undefined || (Number.isFinite(valor) && (valor as number) > 0)

export function rubricaDoLancamentoValida(natureza: unknown, rubrica: unknown): rubrica is RubricaDoLancamento {
  const { codRubr, ideTabRubr, nome, referencia, quantidade, fator } = (rubrica ?? {}) as Record<string, unknown>
  return (
    CLASSES_DE_RUBRICA.some(classe => classe === natureza) &&
    typeof codRubr === 'string' &&
    codRubr.trim() !== '' &&
    typeof ideTabRubr === 'string' &&
    typeof nome === 'string' &&
    (referencia === undefined || typeof referencia === 'string') &&
    ausenteOuPositivo(quantidade) &&
    ausenteOuPositivo(fator)
  )
}

export function retratoDaRubrica(rubrica: RubricaDoLancamento): RubricaDoLancamento {
  const { codRubr, ideTabRubr, nome, quantidade, fator } = rubrica
  const referencia = rubrica.referencia?.trim().slice(0, 80)
  // A falsy spread adds no key, so a referencia of blanks disappears instead of being kept as an
  // empty string.
  return {
    codRubr: codRubr.trim().slice(0, 30),
    ideTabRubr: ideTabRubr.trim().slice(0, 8),
    nome: nome.trim().slice(0, 100),
    ...(referencia && { referencia }),
    ...(quantidade && { quantidade }),
    ...(fator && { fator }),
  }
}
