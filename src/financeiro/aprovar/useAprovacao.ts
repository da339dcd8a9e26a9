/*
 * Hooks that tell a screen where each payment stands for the person looking at it. The policy, the
 * limit warnings and the requests in the person's box are read separately and joined in
 * useAprovacaoDosPagamentos, which hands back a function to ask about one expense at a time.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { Despesa } from '@/data/lancamentos/despesa'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { useAvisosDosLimites } from '../limites/useLimites'
import { type AlcadasDePagamento, politicaDeAprovacao } from './alcadas'
import { aprovacaoDaDespesa, type SituacaoDaAprovacao } from './aprovacaoPagamento'
import { idNaCaixa } from './caixa/caixa'
import { comoAprovador, quemOlha } from './decidirAprovacao'

export function usePolitica() {
  const { data, carregando } = useDoc<{ id: string; compras?: AlcadasDePagamento }>('config', 'dp')
  const compras = data?.compras
  // Memoised so that the policy stays the same object while `compras` does, which the memo in
  // useAprovacaoDosPagamentos relies on.
  return { politica: useMemo(() => politicaDeAprovacao(compras), [compras]), carregando }
}

export const useMeusPedidos = () =>
  useCollection('aprovacoes', onde('aprovadores', 'array-contains', useAuth().uid ?? ''))

/** Os ids, na caixa, do que esta pessoa decide: é por eles que uma tela sabe do que lhe cabe como substituta. */
export function useOQueEuDecido(): ReadonlySet<string> {
  const { data } = useMeusPedidos()
  // An empty array adds nothing and a string adds one id, so flatMap filters and maps in one pass.
  // Requests marked `semAprovador` stay out even though they list this person.
  return useMemo(() => new Set(data.flatMap(({ id, semAprovador }) => (semAprovador ? [] : id))), [data])
}

export function useAprovacaoDosPagamentos(despesas: readonly Despesa[]) {
  const { ator } = useAuth()
  const { politica, carregando: lendoPolitica } = usePolitica()
  const { porLimite, carregando: lendoLimites } = useAvisosDosLimites(despesas)
  // True until both readings finish; before that situacaoDe already answers, but from incomplete
  // rules.
  const carregando = lendoPolitica || lendoLimites
  const meus = useOQueEuDecido()
  return useMemo(() => {
    const regras = { politica, porLimite }
    const eu = ator ? quemOlha(comoAprovador(ator)) : {}
    function situacaoDe(despesa: Despesa): SituacaoDaAprovacao {
      // A request in the person's box gives permission for that expense alone. The copy leaves
      // `eu` untouched for the others.
      const quem = meus.has(idNaCaixa('pagamento', despesa.id)) ? { ...eu, temPermissaoDeAprovar: true } : eu
      return aprovacaoDaDespesa(despesa, regras, quem)
    }
    return { regras, situacaoDe, carregando }
  }, [ator, politica, porLimite, meus, carregando])
}
