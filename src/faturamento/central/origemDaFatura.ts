/*
 * Sorts an invoice into one of six origins and labels them for the screen; the type comes from the
 * label table's keys, so a new origin starts there.
 */
import type { Fatura } from '../tipos'

export const ROTULOS_DO_TIPO_DE_ORIGEM = {
  contrato: 'Contrato',
  medicao: 'Medição',
  adicional: 'Adicional',
  avulsa: 'Avulsa',
  conciliacao: 'Conciliação bancária',
  importada: 'Importada',
} as const

export type TipoDeOrigem = keyof typeof ROTULOS_DO_TIPO_DE_ORIGEM

/**
 * The first match wins: an invoice with both a measurement and a contract is 'medicao', even when
 * adicional is set.
 */
export function tipoDeOrigem(fatura: Fatura): TipoDeOrigem {
  if (fatura.medicaoId) return 'medicao'
  if (fatura.contratoId) return fatura.adicional ? 'adicional' : 'contrato'
  if (fatura.importacao) return 'importada'
  return fatura.origem === 'conciliacao' ? 'conciliacao' : 'avulsa'
}
