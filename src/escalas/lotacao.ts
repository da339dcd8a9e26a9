import type { Lotacao } from './tipos'

/** Sem situação gravada, conta como ativa. */
const emVigor = ({ status }: Lotacao): boolean => (status ?? 'Ativo') === 'Ativo'

export const lotacaoAtivaDaPessoa = (lotacoes: readonly Lotacao[], funcionarioId: string): Lotacao | undefined =>
  lotacoes.find(l => l.funcionarioId === funcionarioId && emVigor(l))

/** A lotação em vigor de cada pessoa, para telas com milhares delas. */
export function lotacaoAtivaPorPessoa(lotacoes: readonly Lotacao[]): ReadonlyMap<string, Lotacao> {
  const porPessoa = new Map<string, Lotacao>()
  for (const lotacao of lotacoes)
    if (emVigor(lotacao) && !porPessoa.has(lotacao.funcionarioId)) porPessoa.set(lotacao.funcionarioId, lotacao)
  return porPessoa
}
