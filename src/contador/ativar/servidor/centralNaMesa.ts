/*
 * Shared steps for changes that affect the whole org: the config path, the typed-word check, the
 * company-wide limits check with its transaction, and the write of the mark. Limits are checked
 * before the transaction opens; the callback then receives the mark read inside it, so it decides
 * on the same state it changes.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { lerMarcaDaCentral, type MarcaDaCentral } from '@/data/contador/marcaDaCentral'
import { conferirLimites } from '@/sessao/servidor/limites'
import type { Ambiente } from '@/sessao/tipos'
import { CONFIG_DA_CENTRAL, CONFIG_GERAL } from '../../tipos'
import { PALAVRAS, palavraConfere } from '../palavras'

export const caminhoDaConfig = (orgId: string) => `orgs/${orgId}/${CONFIG_DA_CENTRAL}/${CONFIG_GERAL}` as const

export function conferirPalavra(tipo: keyof typeof PALAVRAS, digitado: string): void {
  if (!palavraConfere(tipo, digitado)) throw recusa(`Digite ${PALAVRAS[tipo]} para confirmar.`)
}

/** O que muda a Central vale para todas as empresas do ambiente, e por isso é de quem vê todas. */
export async function naCentralInteira(
  contexto: Contexto,
  corpo: (t: Transacao, marca: MarcaDaCentral) => Promise<void> | void,
): Promise<void> {
  const { banco, ator } = contexto
  const empresas = await banco.buscar(`orgs/${ator.orgId}/empresas`)
  // The ids of the org's companies go into one check, and a refusal here stops the change before
  // the transaction starts.
  await conferirLimites(contexto, { empresa: empresas.map(({ id }) => id) })
  await banco.transacao(async t =>
    corpo(t, lerMarcaDaCentral((await t.ler<Ambiente>(`orgs/${ator.orgId}`))?.centralContador)),
  )
}

export function mudarAMarca(t: Transacao, orgId: string, mudanca: Partial<MarcaDaCentral>): void {
  // `desde` comes after the spread, so it replaces one passed in `mudanca`.
  t.mesclar(`orgs/${orgId}`, { centralContador: { ...mudanca, desde: new Date().toISOString() } })
}
