import type { Lotacao } from './tipos'

/** A lotação em vigor da pessoa; sem situação gravada, conta como ativa. */
export const lotacaoAtivaDaPessoa = (lotacoes: readonly Lotacao[], funcionarioId: string): Lotacao | undefined =>
  lotacoes.find(l => l.funcionarioId === funcionarioId && (l.status ?? 'Ativo') === 'Ativo')
