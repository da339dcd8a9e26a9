import { useEffect, useSyncExternalStore } from 'react'
import type { Dia } from './dias'
import { agoraEmMs, hoje } from './fuso'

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

/** Uma janela em que nada se escreveu só segura o dia por umas horas: esquecida aberta, teria a tela na véspera. */
const SEM_NADA_ESCRITO_MS = 6 * 3_600_000

/** Quantas janelas estão abertas sem nada escrito, e quantas coisas se estão a escrever. */
const seguram = { aberta: 0, escrita: 0 }
/** O dia em que a primeira delas começou. */
let desde: Dia = ''
/** Quando uma se abriu, se fechou ou se começou a escrever pela última vez. */
let ultimaVezMs = 0

const estaSeguro = (): boolean =>
  seguram.escrita > 0 || (seguram.aberta > 0 && agoraEmMs() - ultimaVezMs < SEM_NADA_ESCRITO_MS)

function segurar(como: keyof typeof seguram, mais: 1 | -1): void {
  if (!estaSeguro()) desde = hoje()
  ultimaVezMs = agoraEmMs()
  seguram[como] += mais
  for (const avisar of ouvintes) avisar()
}

/**
 * Enquanto alguém preenche alguma coisa, o dia das telas não vira: a lista de baixo mudaria de período e levaria o
 * formulário, e uma data proposta seria outra ao salvar.
 */
export function useSegurarODia(como: keyof typeof seguram | false): void {
  useEffect(() => {
    if (!como) return
    segurar(como, 1)
    // A janela que dá lugar a outra some antes de a outra se abrir.
    return () => queueMicrotask(() => segurar(como, -1))
  }, [como])
}

const diaDasTelas = (): Dia => (estaSeguro() ? desde : hoje())

/**
 * O dia de hoje, também na página que ficou aberta de véspera; com algo por preencher, o dia em que isso começou. Só
 * redesenha quando ele vira. O que se carimba num registro é do dia verdadeiro.
 */
export const useHoje = (): Dia => useSyncExternalStore(ouvirOCalendario, diaDasTelas)

/** O verdadeiro, que também vira numa janela aberta: para o que nela se conta de agora, como "ontem", ou "até hoje". */
export const useDiaVerdadeiro = (): Dia => useSyncExternalStore(ouvirOCalendario, hoje)
