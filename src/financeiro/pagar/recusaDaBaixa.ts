import type { Dia } from '@/data/calendario/dias'
import type { SituacaoDaAprovacao } from '../aprovar/aprovacaoPagamento'
import { ehProvisaoDaFolha } from '../custoDaFolha/categorias'
import { type Despesa, jaSaiuDinheiro, type PagamentoDaDespesa } from '../despesa'
import { validarDiaDoPagamento } from '../registrarRecebimento'

export const aindaSePaga = (despesa: Despesa): boolean => despesa.status === 'Pendente' && !ehProvisaoDaFolha(despesa)

export const textoDaEspera = ({ motivo, recusada }: SituacaoDaAprovacao): string =>
  recusada ? motivo : `${motivo} Está na fila "Aguardando aprovação".`

/** O que impede pagar a conta, além da aprovação; nulo quando nada impede. */
export function recusaDaBaixa(despesa: Despesa, pagamento: PagamentoDaDespesa, hoje: Dia): string | null {
  if (despesa.status === 'Pago') return 'Esta conta já foi paga.'
  if (despesa.status === 'Cancelada') return 'Esta conta foi cancelada.'
  if (ehProvisaoDaFolha(despesa)) return 'Provisão não se paga.'
  if (pagamento.valorCentavos <= 0) return 'Informe o valor pago.'
  if ((pagamento.encargosCentavos ?? 0) > pagamento.valorCentavos) return 'Juros e multa passam do valor pago.'
  return validarDiaDoPagamento(pagamento.em, hoje)
}

const MINIMO_DO_MOTIVO = 5

export function recusaDoEstorno(despesa: Despesa, motivo: string): string | null {
  if (motivo.trim().length < MINIMO_DO_MOTIVO) return 'Escreva o motivo do estorno (fica na trilha).'
  if (despesa.status === 'Cancelada') return 'Esta conta foi cancelada.'
  return jaSaiuDinheiro(despesa) ? null : 'Esta conta não tem pagamento a desfazer.'
}
