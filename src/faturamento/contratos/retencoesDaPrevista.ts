/*
 * Works out what will be withheld from an invoice that has not been issued yet. The invoice is
 * reshaped into the note that issuing would see and handed to `reter`, when the caller gives one.
 * If that yields nothing usable, the contract's own terms are applied instead, with the note's
 * INSS deductions laid over them.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import { type RetencoesDoContrato, retencoesDoContrato } from '../retencoes/calcularRetencoes'
import { comDeducoesDoMes, lerDeducoesDaNota } from '../retencoes/deducoes'
import type { Contrato, Fatura } from '../tipos'

export interface NotaAReter extends Pick<Fatura, 'deducoesInss' | 'adicional'> {
  clienteId?: string
  brutoCentavos: number
  competencia: Mes
  dataVencimento: string
  postoIds?: string[]
}

type Prevista = Pick<
  Fatura,
  'valorCentavos' | 'competencia' | 'dataVencimento' | 'deducoesInss' | 'postoId' | 'adicional'
> &
  Partial<Pick<Fatura, 'clienteId'>>

export const notaAReter = (fatura: Prevista): NotaAReter => ({
  brutoCentavos: fatura.valorCentavos,
  competencia: fatura.competencia ?? '',
  dataVencimento: fatura.dataVencimento ?? '',
  deducoesInss: fatura.deducoesInss,
  adicional: fatura.adicional,
  clienteId: fatura.clienteId,
  postoIds: fatura.postoId ? [fatura.postoId] : undefined,
})

export interface ComoSePreve {
  contrato: Contrato
  /** Faz as vezes do dia da emissão. */
  em: Dia
  /** A conta de quem emite. Sem ela, ou quando não se pode fazer, vale só o que diz o contrato. */
  reter?: (nota: NotaAReter) => RetencoesDoContrato
}

export function retencoesDaPrevista(
  prevista: Prevista,
  { contrato, em, reter }: ComoSePreve,
  base?: BaseParaCalculo,
): RetencoesDoContrato {
  const aoEmitir = reter?.(notaAReter(prevista))
  // A result with `bloqueio` is dropped, not returned, so the contract's terms still give a
  // forecast.
  if (aoEmitir && !aoEmitir.bloqueio) return aoEmitir
  const { valorCentavos, dataVencimento, deducoesInss } = prevista
  const deducoes = lerDeducoesDaNota(deducoesInss)
  // When no deductions are read this is not a contract, and the `??` below falls back to the
  // contract as it stands.
  const comAsDoMes = deducoes && comDeducoesDoMes(contrato, deducoes)
  return retencoesDoContrato(valorCentavos, comAsDoMes ?? contrato, { emissao: em, vencimento: dataVencimento }, base)
}
