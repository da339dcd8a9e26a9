/*
 * Holds the rules on a contador's link to an organisation's companies: which raw values are
 * readable, whether the link is valid at an instant, who serves a company and when an invite
 * lapses. Nothing here reads the clock: callers pass the instant in milliseconds, so a whole list
 * is judged at one moment.
 */
import { paraMs } from '@/data/calendario/fuso'
import type { PerfilDoContador } from '@/sessao/permissoes/ator'
import type { AcessoDoContador, SituacaoDoAcessoDoContador } from '../tipos'

export const DIAS_DO_CONVITE = 7

export interface VinculoLido {
  orgId: string
  uid: string
  perfil: PerfilDoContador
  empresas: string[]
  situacao: SituacaoDoAcessoDoContador
  /**
   * Null both for no expiry and for an unreadable date; semValidade tells the two apart.
   */
  validoAteMs: number | null
  semValidade: boolean
}

export const ehPerfilDoContador = (valor: unknown): valor is PerfilDoContador =>
  valor === 'responsavel' || valor === 'assistente'

const ehSituacao = (valor: unknown): valor is SituacaoDoAcessoDoContador =>
  valor === 'PENDENTE' || valor === 'ATIVO' || valor === 'REVOGADO'

const ehTexto = (valor: unknown): valor is string => typeof valor === 'string' && valor !== ''

/**
 * Bad input shrinks the list instead of failing: ['a', 'a', '', 3] gives ['a'], and anything but
 * an array gives [].
 */
export const idsDasEmpresas = (lista: unknown): string[] =>
  Array.isArray(lista) ? [...new Set(lista.filter(ehTexto))] : []

export function lerVinculoDoContador(cru: unknown): VinculoLido | null {
  if (typeof cru !== 'object' || cru === null) return null
  const { orgId, uid, perfil, empresas, situacao, validoAte } = cru as Record<string, unknown>
  // One bad id, profile or status voids the whole link, while bad companies or dates do not.
  if (!ehTexto(orgId) || !ehTexto(uid) || !ehPerfilDoContador(perfil) || !ehSituacao(situacao)) return null
  return {
    orgId,
    uid,
    perfil,
    empresas: idsDasEmpresas(empresas),
    situacao,
    validoAteMs: paraMs(validoAte),
    semValidade: validoAte === null,
  }
}

/**
 * The end is exclusive: a validoAte of 1000 ms holds at 999 but not at 1000. An unreadable or
 * absent date counts as 0, hence as expired; only an explicit null means no end.
 */
export const vinculoValeEm = (vinculo: { situacao?: unknown; validoAte?: unknown }, ms: number): boolean =>
  vinculo.situacao === 'ATIVO' && (vinculo.validoAte === null || (paraMs(vinculo.validoAte) ?? 0) > ms)

type Vinculo = Pick<AcessoDoContador, 'situacao' | 'validoAte' | 'empresas'>

/** Os contadores que entram neste instante e cuidam desta empresa. */
export const quemAtende = <V extends Vinculo>(vinculos: readonly V[], empresaId: string, ms: number): V[] =>
  vinculos.filter(vinculo => vinculoValeEm(vinculo, ms) && vinculo.empresas.includes(empresaId))

export const ehResponsavel = ({ perfil }: Pick<AcessoDoContador, 'perfil'>): boolean => perfil === 'responsavel'

/** Só eles publicam: sem nenhum, a empresa está sem contador. */
export const responsaveisPela = <V extends Vinculo & Pick<AcessoDoContador, 'perfil'>>(
  vinculos: readonly V[],
  empresaId: string,
  ms: number,
): V[] => quemAtende(vinculos, empresaId, ms).filter(ehResponsavel)

/** Um prazo ilegível nunca vence aqui: o link tem o seu. */
export const conviteVenceu = ({ conviteExpiraEm }: { conviteExpiraEm?: unknown }, ms: number): boolean =>
  (paraMs(conviteExpiraEm) ?? Number.POSITIVE_INFINITY) <= ms

export const nomeDoContador = ({ nome, email }: { nome?: string; email?: string }): string =>
  nome || email || 'o contador'
