import type { Evento } from './tipos'
import type { PresencaDeEvento } from './tiposDaNoite'

export type SituacaoDoPagamento = 'pago' | 'em_remessa' | 'retido' | 'pendente'

export const foiAoBanco = ({ pagamento }: Pick<PresencaDeEvento, 'pagamento'>): boolean =>
  pagamento === 'em_remessa' || pagamento === 'pago'

/** A noite cancelada já não se paga, mas o que foi ao banco por ela é dinheiro que se mexeu. */
export const diariaConta = (noite: Pick<Evento, 'status'>, diaria: Pick<PresencaDeEvento, 'pagamento'>): boolean =>
  noite.status !== 'Cancelado' || foiAoBanco(diaria)

/** "Retido": ninguém registrou nem justificou a saída, e a diária espera por isso. */
export function situacaoDoPagamentoDaPresenca({
  pagamento,
  saidaEm,
  saidaJustificada,
}: Pick<PresencaDeEvento, 'pagamento' | 'saidaEm' | 'saidaJustificada'>): SituacaoDoPagamento {
  if (pagamento === 'pago' || pagamento === 'em_remessa') return pagamento
  return saidaEm || saidaJustificada ? 'pendente' : 'retido'
}

/** O valor foi corrigido por alguém que disse o porquê, e nada o mudou depois. */
export const temValorCorrigido = (presenca: PresencaDeEvento): boolean => {
  const { diariaCorrigidaEm = '', diariaAlinhadaEm = '', funcaoCorrigidaEm = '' } = presenca
  return diariaCorrigidaEm > diariaAlinhadaEm && diariaCorrigidaEm > funcaoCorrigidaEm
}

/** O que o cadastro de hoje estranha numa que chegou depois. Quem corrigiu a diária já o olhou. */
export const oQueEstranhar = (presenca: PresencaDeEvento): readonly string[] =>
  (!foiAoBanco(presenca) && !presenca.diariaCorrigidaEm && presenca.paraConferir) || []

/** Antes de a pagar. */
export function oQueConferir(presenca: PresencaDeEvento): readonly string[] {
  const { arquivoCancelado } = presenca
  const cancelado = !foiAoBanco(presenca) && arquivoCancelado
  return [
    ...oQueEstranhar(presenca),
    ...(cancelado ? [`estava na remessa NSA ${cancelado.nsa}, que foi cancelada`] : []),
  ]
}
