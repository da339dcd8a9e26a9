import { useEffect, useSyncExternalStore } from 'react'
import type { Dia } from './dias'
import { hoje } from './fuso'

const CONFERIR_O_DIA_MS = 30_000

const ouvintes = new Set<() => void>()

function ouvirOCalendario(avisar: () => void): () => void {
  const relogio = setInterval(avisar, CONFERIR_O_DIA_MS)
  // A página que dormiu com o aparelho volta noutro dia, e o relógio dela ainda demora.
  document.addEventListener('visibilitychange', avisar)
  ouvintes.add(avisar)
  return () => {
    clearInterval(relogio)
    document.removeEventListener('visibilitychange', avisar)
    ouvintes.delete(avisar)
  }
}

/** Quantos seguram o dia, e o dia em que o primeiro deles começou. */
let seguram = 0
let desde: Dia = ''

function segurar(mais: 1 | -1): void {
  if (!seguram) desde = hoje()
  seguram += mais
  for (const avisar of ouvintes) avisar()
}

/**
 * Enquanto alguém preenche alguma coisa, o dia das telas não vira: a lista de baixo mudaria de período e levaria o
 * formulário, e uma data proposta seria outra ao salvar.
 */
export function useSegurarODia(preenchendo = true): void {
  useEffect(() => {
    if (!preenchendo) return
    segurar(1)
    // A janela que dá lugar a outra some antes de a outra se abrir.
    return () => queueMicrotask(() => segurar(-1))
  }, [preenchendo])
}

const diaDasTelas = (): Dia => (seguram ? desde : hoje())

/**
 * O dia de hoje, também na página que ficou aberta de véspera; com algo por preencher, o dia em que isso começou. Só
 * redesenha quando ele vira. O que se carimba num registro é do dia verdadeiro.
 */
export const useHoje = (): Dia => useSyncExternalStore(ouvirOCalendario, diaDasTelas)

/** O verdadeiro, que também vira numa janela aberta: para o que nela se conta de agora, como "ontem", ou "até hoje". */
export const useDiaVerdadeiro = (): Dia => useSyncExternalStore(ouvirOCalendario, hoje)
