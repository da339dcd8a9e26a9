/*
 * Sorts invoices into four kinds by their status text, and finds the company an invoice belongs
 * to. The predicates all go through `tipoDoStatus`, so its fallback for unknown words reaches each
 * of them. The company lookup is independent of status: it takes the invoice's own field first and
 * otherwise reads the contract as it stood in the invoice's month.
 */
import { naData } from '../passado/passado'

export type ContratoDaEmpresa = { id: string; clienteId?: string | null; empresaId?: string | null }
export type FaturaDaEmpresa = {
  contratoId?: string | null
  empresaId?: string | null
  competencia?: string | null
  status?: string
  valorCentavos?: unknown
}

export type TipoDaSituacao = 'prevista' | 'emitida' | 'paga' | 'cancelada'
type ComStatus = Pick<FaturaDaEmpresa, 'status'>

const tiposPorStatus: Readonly<Record<string, TipoDaSituacao>> = {
  Prevista: 'prevista',
  Emitida: 'emitida',
  Paga: 'paga',
  Cancelada: 'cancelada',
}

/**
 * The match is exact, so "paga" in lower case is not recognised. `Object.hasOwn` keeps inherited
 * names such as "toString" from passing as a status, and a missing status is looked up as "".
 */
export const statusReconhecido = ({ status }: ComStatus): boolean => Object.hasOwn(tiposPorStatus, status ?? '')

/** Um status desconhecido vale como emitida: uma dívida não some por causa de uma palavra. */
export const tipoDoStatus = (fatura: ComStatus): TipoDaSituacao =>
  statusReconhecido(fatura) ? tiposPorStatus[fatura.status!]! : 'emitida'

export const faturaPrevista = (fatura: ComStatus): boolean => tipoDoStatus(fatura) === 'prevista'
/**
 * Unknown and missing statuses land here too, and so also count in `faturaEmitidaOuPaga`.
 */
export const faturaEmAberto = (fatura: ComStatus): boolean => tipoDoStatus(fatura) === 'emitida'
export const faturaPaga = (fatura: ComStatus): boolean => tipoDoStatus(fatura) === 'paga'
export const faturaCancelada = (fatura: ComStatus): boolean => tipoDoStatus(fatura) === 'cancelada'
export const faturaEmitidaOuPaga = (fatura: ComStatus): boolean => faturaEmAberto(fatura) || faturaPaga(fatura)

/** A empresa da própria fatura, senão a que o contrato tinha no mês dela; "" quando não dá para saber. */
export function empresaDaFatura(
  { empresaId, contratoId, competencia }: Pick<FaturaDaEmpresa, 'contratoId' | 'empresaId' | 'competencia'>,
  contratosPorId: ReadonlyMap<string, ContratoDaEmpresa>,
): string {
  const contrato = empresaId ? undefined : contratosPorId.get(contratoId ?? '')
  // Keeping seven characters and adding "-01" makes every day of a month read the contract as of
  // that month's first day.
  const noMes = contrato && naData(contrato, competencia ? `${competencia.slice(0, 7)}-01` : '')
  return empresaId || noMes?.empresaId || ''
}
