/*
 * Reads the requested accounts, checks the person's limits over their companies and applies the
 * approval rules to decide which enter the bank file. The check of changed keys and the generation
 * both use it, so they judge by the same rules.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { conferirLimites } from '@/sessao/servidor/limites'
import { lerRegrasDaAprovacao } from '../../aprovar/servidor/regrasDeHoje'
import type { Fornecedor } from '../../fornecedores/tipos'
import { lerDespesas } from '../../servidor/gravarDespesas'
import { escolherParaRemessaPix } from '../escolherParaRemessaPix'

export async function escolherContas(t: Transacao, contexto: Contexto, ids: string[]) {
  const { orgId } = contexto.ator
  const lidas = await lerDespesas(t, orgId, ids)
  // The Set keeps an id sent twice from entering twice, in the order of the request; an id absent
  // from lidas drops out.
  const despesas = [...new Set(ids)].flatMap(id => lidas.get(id) ?? [])
  await conferirLimites(contexto, { empresa: despesas.map(({ empresaId }) => empresaId) })
  const { politica, porLimite } = await lerRegrasDaAprovacao(t, orgId, despesas, contexto.ator)
  const fornecedores = await t.buscar<Fornecedor>(`orgs/${orgId}/fornecedores`)
  return escolherParaRemessaPix(despesas, { ...politica, fornecedores, travaPorLimite: porLimite })
}
