import { hash, verify } from '@node-rs/argon2'
import { ErroDaNuvem } from '../../comum/erros'

const MINIMO = 6
const MAXIMO = 200

export function conferirSenhaNova(senha: string): void {
  if (senha.length < MINIMO)
    throw new ErroDaNuvem('auth/weak-password', `A senha precisa ter pelo menos ${MINIMO} caracteres.`)
  if (senha.length > MAXIMO) throw new ErroDaNuvem('auth/weak-password', 'A senha é comprida demais.')
}

/** argon2id, com os custos que a biblioteca recomenda. */
export const guardarSenha = (senha: string): Promise<string> => hash(senha)

let senhaDeNinguem: Promise<string> | undefined

/** Sem senha guardada, confere contra uma qualquer: quem não existe demora o mesmo que quem errou. */
export async function senhaConfere(guardada: string | undefined, senha: string): Promise<boolean> {
  senhaDeNinguem ??= guardarSenha(crypto.randomUUID())
  const confere = await verify(guardada ?? (await senhaDeNinguem), senha.slice(0, MAXIMO))
  return confere && guardada !== undefined
}
