/*
 * Measures how long money really took to move, from the payments of each document. medirBaixas
 * turns a document into measured payments, prazoRealizado sums them up for any set of payments,
 * and doQueMaisDemora orders the summaries. Null means that a term cannot be measured, and it is
 * carried through to the end without becoming zero.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import type { DocumentoDeTerceiro } from './documentos'

export interface PrazoRealizado {
  principalCentavos: number
  lancamentos: number
  prazoMedioDias: number | null
  /** Negativo quando o dinheiro andou antes do vencimento. */
  atrasoMedioDias: number | null
  emAtrasoCentavos: number
}

export interface PrazoDoGrupo extends PrazoRealizado {
  chave: string
  nome: string
}

export interface BaixaMedida {
  principal: number
  prazo: number | null
  atraso: number | null
}

/**
 * Both terms end on the payment day: one starts at the document's birth, the other at its due
 * date. Partial payments are measured one by one, each with its own principal.
 */
export const medirBaixas = (documento: DocumentoDeTerceiro, de: Dia, ate: Dia): BaixaMedida[] =>
  documento.baixas(de, ate).map(({ em, principal }) => ({
    principal,
    prazo: diasEntre(documento.nascimento, em),
    atraso: diasEntre(documento.vencimento, em),
  }))

/** Pesada pelo principal: a fatura pequena e muito atrasada não define o cliente. */
function mediaDe(baixas: readonly BaixaMedida[], campo: 'prazo' | 'atraso'): number | null {
  // A payment without the measure leaves the weight as well as the sum; keeping its principal in
  // the divisor would pull the average towards zero.
  const peso = somaDe(baixas, baixa => (baixa[campo] === null ? 0 : baixa.principal))
  // With 10000 cents at 30 days and 30000 at 10, the result is 600000 / 40000 = 15 days. No weight
  // gives null, avoiding a division by zero. The + 0 turns the -0 that Math.round gives for -0.3
  // into a plain 0.
  return peso ? Math.round(somaDe(baixas, baixa => (baixa[campo] ?? 0) * baixa.principal) / peso) + 0 : null
}

export const prazoRealizado = (baixas: readonly BaixaMedida[]): PrazoRealizado => ({
  principalCentavos: somaDe(baixas, ({ principal }) => principal),
  lancamentos: baixas.length,
  prazoMedioDias: mediaDe(baixas, 'prazo'),
  atrasoMedioDias: mediaDe(baixas, 'atraso'),
  emAtrasoCentavos: somaDe(baixas, ({ principal, atraso }) => ((atraso ?? 0) > 0 ? principal : 0)),
})

/**
 * Descending order with nulls at the end. Two nulls tie at 0, which lets the next criterion
 * decide.
 */
const maiorPrimeiro = (a: number | null, b: number | null) =>
  a === null || b === null ? Number(a === null) - Number(b === null) : b - a

export const doQueMaisDemora = (a: PrazoRealizado, b: PrazoRealizado): number =>
  maiorPrimeiro(a.atrasoMedioDias, b.atrasoMedioDias) ||
  maiorPrimeiro(a.prazoMedioDias, b.prazoMedioDias) ||
  b.principalCentavos - a.principalCentavos
