/*
 * Turns a batch into the short line that describes it: period, amount and people. External batches
 * are measured in days and imported ones in punches.
 */
import { pluralizar } from '@/data/texto/basico'
import { textoDoPeriodo } from '../folhaManual/periodo'
import type { LoteDePonto } from './tipos'

/** Um arquivo maior vai em vários pedidos do mesmo lote. */
export const BATIDAS_POR_PEDIDO = 5_000

export const NOMES_DOS_LOTES: Record<LoteDePonto['tipo'], string> = {
  externo: 'Presença em lote',
  importacao: 'Importação de batidas',
}

export const emDias = (n: number): string => pluralizar(n, 'dia', 'dias')
export const emPessoas = (n: number): string => pluralizar(n, 'pessoa', 'pessoas')
export const emBatidas = (n: number): string => pluralizar(n, 'batida', 'batidas')

export function resumoDoLote({ tipo, inicio, fim, pessoas, previstos, gravados }: Omit<LoteDePonto, 'id'>): string {
  const total = tipo === 'externo' ? emDias(previstos) : emBatidas(previstos)
  // With 7 saved out of 10 expected it shows "7 de" before the total; once gravados reaches
  // previstos, only the total appears.
  const quantos = gravados < previstos ? `${gravados} de ${total}` : total
  return `${textoDoPeriodo(inicio, fim)} · ${quantos} de ${emPessoas(pessoas.length)}`
}
