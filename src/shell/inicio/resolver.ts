import { AMBIENTE_DO_CONTADOR, ehIdDeAmbiente } from '@/sessao/ajustes'
import { lerConta, type TipoDeConta } from '@/sessao/permissoes/ator'

export interface EntradaDaResolucao {
  anonimo: boolean
  claims: Readonly<Record<string, unknown>>
  /** Só o endereço confirmado; vazio para os outros. */
  email: string
  /** O ambiente em que a equipe da plataforma entrou para atender. */
  override?: string | null
  ambientePadrao: string
  escolhaDoContador?: unknown
}

export interface ResultadoDaResolucao {
  tipo: TipoDeConta
  orgResolvida: string
  superAdmin: boolean
}

const enderecosDaEquipe = new Set(
  (import.meta.env.VITE_EQUIPE ?? '')
    .split(',')
    .map((e: string) => e.trim().toLowerCase())
    .filter(Boolean),
)

/**
 * O servidor marca a equipe da plataforma no token; a lista da construção serve à página servida à parte dele. De uma conta de
 * empresa, só ele sabe se a senha é mesmo de quem lê o endereço.
 */
const ehDaEquipe = ({ claims, email }: EntradaDaResolucao): boolean =>
  !!claims.equipe || (!claims.orgId && enderecosDaEquipe.has(email.toLowerCase()))

export function resolverTipoEAmbiente(entrada: EntradaDaResolucao): ResultadoDaResolucao {
  const { anonimo, claims, email, override, ambientePadrao, escolhaDoContador } = entrada
  const { tipo } = lerConta({ uid: '', email, anonima: anonimo, marcas: claims, daEquipe: false })
  if (tipo === 'contador') {
    const escolheu = ehIdDeAmbiente(escolhaDoContador) && escolhaDoContador !== AMBIENTE_DO_CONTADOR
    return { tipo, orgResolvida: escolheu ? escolhaDoContador : AMBIENTE_DO_CONTADOR, superAdmin: false }
  }
  const superAdmin = ehDaEquipe(entrada)
  const daConta = [claims.orgId, claims.equipe].find(id => typeof id === 'string') ?? ''
  return { tipo, orgResolvida: (superAdmin && override) || daConta || ambientePadrao, superAdmin }
}
