/*
 * Lists the ways of signing and tells whether those chosen for a person fit that person and the
 * envelope's mode. An absent choice passes, while an empty or unknown one ends the check with a
 * single message. Only a choice with some digital method reaches the last three rules.
 */
import type { MetodoDeAssinatura, ModoDoEnvelope, Signatario } from '../tipos'
import { contaComoSignatario, nomeDe } from './situacao'

export const METODOS: readonly MetodoDeAssinatura[] = ['codigo', 'certificado', 'govbr']

/** Com certificado ou pela conta do governo, confere-se de quem é o certificado. */
export const ehDigital = (metodo: MetodoDeAssinatura): boolean => metodo !== 'codigo'

export function problemasDosMetodos(
  signatario: Pick<Signatario, 'nome' | 'papel' | 'cpf'> & { metodos?: unknown },
  modo: ModoDoEnvelope,
  cpfValido: (cpf: unknown) => boolean,
): string[] {
  const { metodos, cpf } = signatario
  if (metodos === undefined) return []
  const nome = nomeDe(signatario)
  if (!Array.isArray(metodos) || !metodos.length || metodos.some(metodo => !METODOS.includes(metodo)))
    return [`${nome}: forma de assinar desconhecida.`]
  if (!metodos.some(ehDigital)) return []
  // These are reported together: `['codigo', 'govbr']` on an `espelho`, for a signer without a
  // valid CPF, gives two messages.
  const problemas = [
    !contaComoSignatario(signatario) &&
      `${nome}: quem só recebe a cópia não assina — tire o certificado e a conta do governo.`,
    modo === 'espelho' && `${nome}: o espelho de ponto é assinado só com código.`,
    !cpfValido(cpf) &&
      `${nome}: cadastre o CPF para assinar com certificado ou pela conta do governo — o sistema confere que o certificado é desta pessoa.`,
  ]
  return problemas.filter(problema => problema !== false)
}
