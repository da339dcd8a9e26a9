/*
 * Splits typed CPFs on blanks, commas and semicolons, keeping their punctuation, and words a
 * refusal naming up to three invalid ones.
 */
import { cpfValido } from '@/data/texto/documento'

export function cpfsDigitados(digitado: string | readonly string[]): { cpfs: string[]; recusa: string | null } {
  const cpfs = [digitado]
    .flat()
    .flatMap(texto => texto.split(/[\s,;]+/))
    .filter(Boolean)
  const invalidos = cpfs.filter(cpf => !cpfValido(cpf))
  return { cpfs, recusa: invalidos.length ? `CPF inválido na lista: ${invalidos.slice(0, 3).join(', ')}.` : null }
}
