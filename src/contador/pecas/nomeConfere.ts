/*
 * Compares a typed name with the expected one word by word; blank input is refused even when the
 * name has no words.
 */
import { palavras } from '@/data/texto/basico'

export const nomeConfere = (digitado: string, nome: string): boolean =>
  digitado.trim() !== '' && palavras(digitado).join() === palavras(nome).join()
