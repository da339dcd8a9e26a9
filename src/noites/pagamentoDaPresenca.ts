import type { PresencaDeEvento } from './tipos'

export type SituacaoDoPagamento = 'pago' | 'em_remessa' | 'retido' | 'pendente'

/** "Retido": ninguém registrou nem justificou a saída, e a diária espera por isso. */
export function situacaoDoPagamentoDaPresenca({
  pagamento,
  saidaEm,
  saidaJustificada,
}: Pick<PresencaDeEvento, 'pagamento' | 'saidaEm' | 'saidaJustificada'>): SituacaoDoPagamento {
  if (pagamento === 'pago' || pagamento === 'em_remessa') return pagamento
  return saidaEm || saidaJustificada ? 'pendente' : 'retido'
}
