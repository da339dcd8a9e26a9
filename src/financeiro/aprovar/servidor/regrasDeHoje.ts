import type { Transacao } from '@nuvem/servidor/banco'
import type { Despesa } from '../../despesa'
import { avisosDePagamentoPorLimite } from '../../limites/avisosDePagamentoPorLimite'
import { type AlcadasDePagamento, type PoliticaDeAprovacao, politicaDeAprovacao } from '../alcadas'
import type { RegrasDaAprovacao } from '../aprovacaoPagamento'

export type Leitor = Pick<Transacao, 'ler' | 'buscar'>

export const lerPolitica = async (t: Leitor, ambiente: string): Promise<PoliticaDeAprovacao> =>
  politicaDeAprovacao((await t.ler<{ compras?: AlcadasDePagamento }>(`orgs/${ambiente}/config/dp`))?.compras)

export const lerRegrasDaAprovacao = async (
  t: Leitor,
  ambiente: string,
  despesas: readonly Despesa[],
): Promise<RegrasDaAprovacao> => ({
  politica: await lerPolitica(t, ambiente),
  porLimite: avisosDePagamentoPorLimite({ despesas }),
})
