/*
 * Normalises e-mails, mobile numbers and CPFs into keys, and uses them to warn when two signers
 * share a contact. A value that cannot be used becomes null, and a null key is skipped, so two
 * people without an e-mail do not count as repeated.
 */
import { soDigitos } from '@/data/texto/basico'
import { ehTelefoneDeFora } from '@/data/texto/telefone'
import type { Signatario } from '../tipos'
import { contaComoSignatario, nomeDe } from './situacao'

export const emailNormalizado = (email: string | null | undefined): string | null => email?.trim().toLowerCase() || null

/** DDD e nove números; nulo no que não é um celular daqui: o link e o código só se mandam a esses. */
export const celularNormalizado = (texto: unknown): string | null =>
  (!ehTelefoneDeFora(texto) && /^0?(?:55)?([1-9]\d9\d{8})$/.exec(soDigitos(texto))?.[1]) || null

/**
 * Looks at the length only, not at the check digits.
 */
export const cpfDeOnze = (texto: unknown): string | null => {
  const digitos = soDigitos(texto)
  return digitos.length === 11 ? digitos : null
}

type ComContato = Pick<Signatario, 'nome' | 'papel'> & Partial<Pick<Signatario, 'email' | 'celular' | 'cpf'>>

const CHAVES: readonly (readonly [string, (quem: ComContato) => string | null])[] = [
  ['o mesmo e-mail', quem => emailNormalizado(quem.email)],
  ['o mesmo celular', quem => celularNormalizado(quem.celular)],
  ['o mesmo CPF', quem => cpfDeOnze(quem.cpf)],
]

export function contatosRepetidos(signatarios: readonly ComContato[]): string[] {
  const contam = signatarios.filter(contaComoSignatario)
  return CHAVES.flatMap(([rotulo, chaveDe]) => {
    const donos = new Map<string, ComContato>()
    return contam.flatMap(quem => {
      const chave = chaveDe(quem)
      const dono = chave && donos.get(chave)
      // The first holder stays in the map, so three people with one e-mail give two warnings:
      // first with second, and first with third.
      if (chave && !dono) donos.set(chave, quem)
      return dono
        ? `"${nomeDe(dono)}" e "${nomeDe(quem)}" estão com ${rotulo}: cada pessoa precisa do próprio contato — senão uma recebe os dois códigos e assina pelas duas.`
        : []
    })
  })
}
