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

/** Chegou depois, e o cadastro de hoje a estranha: quem corrige a diária, ou a paga, já a olhou. */
export const oQueConferir = (presenca: PresencaDeEvento): readonly string[] =>
  presenca.diariaCorrigidaEm || ['pago', 'em_remessa'].includes(presenca.pagamento ?? '')
    ? []
    : (presenca.paraConferir ?? [])
