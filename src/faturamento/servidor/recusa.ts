/*
 * Turns a refusal sentence into a failed-precondition error; recusarSe lets null pass.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'

export const recusa = (frase: string) => new ErroDaNuvem('failed-precondition', frase)

export function recusarSe(frase: string | null): void {
  if (frase) throw recusa(frase)
}
