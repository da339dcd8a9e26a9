/*
 * Turns the way a point was confirmed into a short phrase, which the strip's tooltip puts in
 * brackets.
 */
import type { PassagemRonda } from '../tipos'

type Passagem = Pick<PassagemRonda, 'via' | 'semEtiqueta' | 'nfcFinal'>

/** Como o ponto foi confirmado, em poucas palavras. */
export function confirmacaoDoPonto({ via, semEtiqueta, nfcFinal }: Passagem): string {
  if (via === 'qr') return semEtiqueta ? 'pelo QR, no lugar da etiqueta' : 'pelo QR'
  if (via === 'nfc') return nfcFinal ? `pela etiqueta NFC de final ${nfcFinal}` : 'pela etiqueta NFC'
  // Also reached when via is missing, so callers test it first.
  return 'pelo GPS'
}
