/*
 * Shapes, labels and limits shared by the code that deals with grouped charges. A charge stores
 * only whether it is active or undone; the finer state shown to people is derived from balances
 * and the due date.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import type { Fatura } from '../../tipos'

export const LIMITE_DE_FATURAS_DA_COBRANCA = 30
export const MINIMO_DO_MOTIVO_PARA_DESFAZER = 10
export const COBRANCA_SUMIU = 'Esta cobrança agrupada não existe mais.'

export const ESTADOS_DA_COBRANCA = {
  aberta: 'Em aberto',
  vencida: 'Vencida',
  parcial: 'Recebida em parte',
  paga: 'Paga',
  desfeita: 'Desfeita',
} as const

export type EstadoDaCobranca = keyof typeof ESTADOS_DA_COBRANCA

export interface LinhaDaCobranca {
  faturaId: string
  numero: string
  competencia: Mes
  vencimentoOriginal: Dia
  /**
   * Baseline taken at grouping: later receipts are measured by subtracting it from the invoice's
   * current total, so changing it would change what counts as received through this charge.
   */
  pagoAntesCentavos: number
}

export type EnvioAoCliente = NonNullable<Fatura['envios']>[number]

/** Coleção `cobrancas_agrupadas`: várias faturas de um pagador, com um vencimento e um Pix. Só o servidor a grava. */
export interface CobrancaAgrupada extends Pick<Fatura, 'cobrancas' | 'ultimaCobranca' | 'tentativasCobranca'> {
  id: string
  numero: string
  status: 'ativa' | 'desfeita'
  pagadorClienteId: string
  empresaId: string
  vencimento: Dia
  vencimentoEscolhido: boolean
  /**
   * The ids alone, enough to look the invoices up; `faturas` carries the details frozen for each
   * line.
   */
  faturaIds: string[]
  faturas: LinhaDaCobranca[]
  totalCentavos: number
  /** Para as listas, que não leem as faturas. */
  resumo?: { estado: EstadoDaCobranca; saldoCentavos: number; saldos: Record<string, number> }
  ultimoEnvio?: EnvioAoCliente
  avisoDaRegua?: { em: string; texto: string } | null
  desfeitaEm?: string
  desfeitaPorNome?: string
  motivoDesfazer?: string
}

export type FaturasPorId = ReadonlyMap<string, Fatura>
