import type { ContaFinanceira } from '../../contas/tipos'
import type { Extrato, LoteDaConciliacao, SessaoDeConciliacao } from '../casar/tipos'
import type { LinhaDaSessao } from '../casar/useSessao'
import type { useTitulos } from '../casar/useTitulos'

/** O que a moldura da tela entrega à lista de linhas. Sem `sessao`, o extrato só existe nesta página. */
export interface ExtratoEmTrabalho {
  conta: ContaFinanceira | undefined
  /** As que se oferecem como a outra ponta de uma transferência. */
  contas: readonly ContaFinanceira[]
  extrato: Extrato
  sessao: SessaoDeConciliacao | null
  lotes: readonly LoteDaConciliacao[]
  linhas: readonly LinhaDaSessao[]
  titulos: ReturnType<typeof useTitulos>
  somenteLeitura: boolean
  /** Corre antes de cada ação, e nunca falha. */
  antesDeResolver?: () => Promise<void>
  /** A chave da ação em curso. */
  ocupado: string | null
  /** Uma ação de cada vez: com outra em curso, esta não roda. */
  executar: <R>(chave: string, acao: () => Promise<R>) => Promise<R | undefined>
}
