/*
 * Brings a typed Pix key to one canonical text and then judges that text. The shape decides first;
 * only a bare run of digits falls to counting.
 */
import { soDigitos } from '@/data/texto/basico'
import { cnpjValido, cpfValido, limparDocumento } from '@/data/texto/documento'
import { emailValido } from '@/data/texto/email'

const ALEATORIA = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/
const CNPJ = /^[A-Z0-9]{2}\.?[A-Z0-9]{3}\.?[A-Z0-9]{3}\/?[A-Z0-9]{4}-?\d{2}$/i
const SO_NUMERO = /^[\d\s().+/-]+$/

/** A chave cuja forma já diz o que ela é; nula quando só a contagem dos dígitos pode decidir. */
export function chavePixPelaForma(digitada: string): string | null {
  const chave = digitada.trim()
  const digitos = soDigitos(chave)
  if (chave.includes('@') || /^[0-9a-f-]{36}$/i.test(chave)) return chave.toLowerCase()
  // CPF punctuation settles the type even with wrong check digits, so `chavePixValida` can refuse
  // the key instead of it passing for a phone.
  if (/^\d{3}\.\d{3}\.\d{3}-?\d{2}$/.test(chave)) return digitos
  if (CNPJ.test(chave)) return limparDocumento(chave)
  if (!SO_NUMERO.test(chave)) return chave
  if (chave.startsWith('+')) return `+${digitos}`
  return chave.includes('(') && [10, 11].includes(digitos.length) ? `+55${digitos}` : null
}

export function normalizarChavePix(digitada: string | null | undefined): string {
  const chave = digitada?.trim() ?? ''
  const pelaForma = chavePixPelaForma(chave)
  if (pelaForma !== null) return pelaForma
  const digitos = soDigitos(chave)
  // Eleven digits may be a CPF or a mobile number. A valid CPF wins; otherwise a 9 in third place
  // makes it a phone: 21987654321 becomes +5521987654321.
  if (/^\d{9}-?\d{2}$/.test(chave) && cpfValido(digitos)) return digitos
  if (/^\d{2}9\d{8}$/.test(digitos)) return `+55${digitos}`
  if ([11, 14].includes(digitos.length)) return digitos
  // Twelve or thirteen digits are read as a phone that already has its country code.
  return [12, 13].includes(digitos.length) ? `+${digitos}` : chave
}

/** Recebe a chave já normalizada. */
export const chavePixValida = (chave: string): boolean =>
  ALEATORIA.test(chave) ||
  /^\+55[1-9]\d{9,10}$/.test(chave) ||
  (/^\d{11}$/.test(chave) && cpfValido(chave)) ||
  (/^[A-Z0-9]{14}$/.test(chave) && cnpjValido(chave)) ||
  (emailValido(chave) && /^[!-~]+$/.test(chave))
