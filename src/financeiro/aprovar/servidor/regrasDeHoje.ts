/*
 * Gathers what a decision on a set of expenses rests on: the approval policy of the organisation
 * and the limit warnings by id. Both reads go through the reader received, so a caller inside a
 * transaction has them made there.
 */
import type { Transacao } from '@nuvem/servidor/banco'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { avisoPara } from '../../limites/avisosDePagamentoPorLimite'
import { lerAvisosDosLimites } from '../../limites/servidor/lerAvisosDosLimites'
import { type AlcadasDePagamento, type PoliticaDeAprovacao, politicaDeAprovacao } from '../alcadas'
import type { RegrasDaAprovacao } from '../aprovacaoPagamento'

/**
 * Two read methods are enough, so anything that offers them will do, not only a transaction.
 */
export type Leitor = Pick<Transacao, 'ler' | 'buscar'>

export const lerPolitica = async (t: Leitor, ambiente: string): Promise<PoliticaDeAprovacao> =>
  politicaDeAprovacao((await t.ler<{ compras?: AlcadasDePagamento }>(`orgs/${ambiente}/config/dp`))?.compras)

/** `leitor` é quem vai ler os avisos. */
export async function lerRegrasDaAprovacao(
  t: Leitor,
  ambiente: string,
  despesas: readonly Despesa[],
  leitor?: Ator,
): Promise<RegrasDaAprovacao> {
  const porLimite = await lerAvisosDosLimites(t, ambiente, despesas)
  // Only values of existing keys change, so the loop over the same map still ends. Without
  // `leitor` the warnings stay as read.
  if (leitor) for (const [id, aviso] of porLimite) porLimite.set(id, avisoPara(leitor, aviso))
  return { politica: await lerPolitica(t, ambiente), porLimite }
}
