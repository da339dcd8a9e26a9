/*
 * Creates the TOTP secret and judges typed codes without touching storage: conferirCodigo takes
 * the stored state and returns a new one, which the caller must save for the error count and the
 * used-code mark to hold. The checks run in order: wait, format and code, then reuse.
 */
import { Secret, TOTP } from 'otpauth'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import type { Autenticador } from './contadores'

const PASSO_MS = 30_000
const ERROS_ATE_ESPERAR = 5
const ESPERA_MS = 15 * 60_000

/** O nome do segredo no cofre da plataforma. */
export const segredoNoCofre = (uid: string): string => `autenticador/${uid}`

export function novoSegredo(email: string): { endereco: string; segredo: string } {
  const totp = new TOTP({ issuer: NOME_DA_CENTRAL_CONTABIL, label: email, secret: new Secret({ size: 20 }) })
  return { endereco: totp.toString(), segredo: totp.secret.base32 }
}

export type Conferencia =
  | { motivo: 'aceito' | 'codigo-errado'; autenticador: Autenticador }
  | { motivo: 'codigo-repetido' | 'muitos-erros'; esperarSegundos: number }

/** Vale o código de agora e o dos dois intervalos vizinhos, cada um uma vez só. */
export function conferirCodigo(antes: Autenticador, segredo: string, digitado: string, agora: number): Conferencia {
  const { ultimoPasso = -1, erros = 0, esperaAte = 0 } = antes
  if (esperaAte > agora) return { motivo: 'muitos-erros', esperarSegundos: (esperaAte - agora) / 1000 }
  const token = digitado.replace(/\s/g, '')
  const desvio = /^\d{6}$/.test(token)
    ? TOTP.validate({ token, secret: Secret.fromBase32(segredo), timestamp: agora, window: 1 })
    : null
  if (desvio === null) {
    // With erros at 4, the fifth miss zeroes the count and sets a 15-minute wait; it still answers
    // codigo-errado, and only later calls get muitos-erros.
    const esgotou = erros + 1 >= ERROS_ATE_ESPERAR
    const conta = esgotou ? { erros: 0, esperaAte: agora + ESPERA_MS } : { erros: erros + 1 }
    return { motivo: 'codigo-errado', autenticador: { ...antes, ...conta } }
  }
  // desvio is -1, 0 or 1, so passo is the interval the code belongs to, not the one the clock is
  // in.
  const passo = Math.floor(agora / PASSO_MS) + desvio
  // The comparison is <=, so accepting the next interval's code also retires the current one.
  // Repeating the previous interval's code gives a wait of zero or less, hence the floor of 1.
  if (passo <= ultimoPasso)
    return { motivo: 'codigo-repetido', esperarSegundos: Math.max(1, ((ultimoPasso + 1) * PASSO_MS - agora) / 1000) }
  return { motivo: 'aceito', autenticador: { confirmado: true, ultimoPasso: passo, erros: 0 } }
}
