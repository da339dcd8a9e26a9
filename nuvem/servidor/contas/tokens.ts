import { errors, jwtVerify, SignJWT } from 'jose'
import { ErroDaNuvem } from '../../comum/erros'

const VALIDADE_DO_TOKEN_S = 3_600

/** O que o servidor marcou na conta: o ambiente, o tipo de pessoa. Vai dentro do token. */
export type Marcas = Record<string, string | number | boolean>

/** Nomes do próprio token, que nenhuma marca pode tomar. */
export const NOMES_DO_TOKEN: ReadonlySet<string> = new Set(
  'iss iat sub exp nbf aud jti sid email email_verified anonima auth_time'.split(' '),
)

export interface ConteudoDoToken {
  uid: string
  /** A sessão que pediu o token: apagada ela, o token deixa de valer. */
  sessao: string
  email: string | null
  emailVerificado: boolean
  anonima: boolean
  marcas: Marcas
  /** Quando a pessoa provou quem é pela última vez, em segundos. */
  provadaEm: number
  venceEm: number
}

const EMISSOR = 'tarvo-control'

export const assinarToken = (chave: Uint8Array, t: Omit<ConteudoDoToken, 'venceEm'>, agora = Date.now()) =>
  new SignJWT({
    ...t.marcas,
    sid: t.sessao,
    email: t.email,
    email_verified: t.emailVerificado,
    anonima: t.anonima,
    auth_time: t.provadaEm,
  })
    .setProtectedHeader({ alg: 'HS256' })
    .setIssuer(EMISSOR)
    .setSubject(t.uid)
    .setIssuedAt(Math.floor(agora / 1000))
    .setExpirationTime(Math.floor(agora / 1000) + VALIDADE_DO_TOKEN_S)
    .sign(chave)

export async function lerToken(chave: Uint8Array, token: string): Promise<ConteudoDoToken> {
  try {
    const { payload } = await jwtVerify(token, chave, { algorithms: ['HS256'], issuer: EMISSOR })
    const { iss: _iss, iat: _iat, sub, exp, sid, email, email_verified, anonima, auth_time, ...marcas } = payload
    return {
      uid: sub!,
      sessao: sid as string,
      email: email as string | null,
      emailVerificado: email_verified === true,
      anonima: anonima === true,
      marcas: marcas as Marcas,
      provadaEm: auth_time as number,
      venceEm: exp!,
    }
  } catch (erro) {
    if (erro instanceof errors.JWTExpired)
      throw new ErroDaNuvem('auth/id-token-expired', 'A sessão precisa ser renovada.')
    throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  }
}
