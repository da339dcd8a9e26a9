/*
 * Reduces any failure to one of nine classes, or to an empty string when none fits. One text is
 * taken from the failure, lowercased and tried against the patterns.
 */
import { lerFalha } from './falha'

export type ClasseDoErro =
  | 'permission-denied'
  | 'unauthenticated'
  | 'unavailable'
  | 'deadline-exceeded'
  | 'resource-exhausted'
  | 'failed-precondition'
  | 'not-found'
  | 'already-exists'
  | 'invalid-argument'
  | ''

/**
 * The first match wins, so order matters: `permission denied: not found` is `permission-denied`.
 */
const PADROES: readonly (readonly [RegExp, ClasseDoErro])[] = [
  [/permission[-_ ]denied|insufficient permissions/, 'permission-denied'],
  [/unauthenticated/, 'unauthenticated'],
  [/\bunavailable\b|network|offline|failed to fetch/, 'unavailable'],
  [/deadline[-_ ]exceeded|timeout/, 'deadline-exceeded'],
  [/resource[-_ ]exhausted|quota/, 'resource-exhausted'],
  [/failed[-_ ]precondition/, 'failed-precondition'],
  [/not[-_ ]found/, 'not-found'],
  [/already[-_ ]exists/, 'already-exists'],
  [/invalid[-_ ]argument/, 'invalid-argument'],
]

/** A classe de qualquer falha: do banco, das contas, de uma função, da rede, ou só um código ou texto. */
export function classeDoErro(erro: unknown): ClasseDoErro {
  const texto = textoQueClassifica(erro).toLowerCase()
  return PADROES.find(([padrao]) => padrao.test(texto))?.[1] ?? ''
}

function textoQueClassifica(erro: unknown): string {
  if (typeof erro !== 'object') return String(erro ?? '')
  const { codigo, frase } = lerFalha(erro)
  // Any code hides the message, even a code that no pattern knows: `internal` with `insufficient
  // permissions` ends without a class.
  return codigo || frase
}
