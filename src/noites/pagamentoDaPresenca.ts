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

/** Antes de a pagar. O que o cadastro de hoje estranha numa que chegou depois, quem corrigiu a diária já o olhou. */
export function oQueConferir(presenca: PresencaDeEvento): readonly string[] {
  const { pagamento = '', diariaCorrigidaEm, paraConferir = [], arquivoCancelado } = presenca
  if (['pago', 'em_remessa'].includes(pagamento)) return []
  return [
    ...(diariaCorrigidaEm ? [] : paraConferir),
    ...(arquivoCancelado ? [`estava na remessa NSA ${arquivoCancelado.nsa}, que foi cancelada`] : []),
  ]
}
