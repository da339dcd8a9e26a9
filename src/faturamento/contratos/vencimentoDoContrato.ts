/*
 * Finds the due date of an invoice, first from the contract and month and then again when the
 * invoice is issued. The first function returns the date with, when a condition set it, a
 * vencimentoPor that tells how it was counted. The second takes that record back and recounts from
 * the issue day if it was marked as estimado.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import type { Contrato, Fatura } from '../tipos'
import {
  calendarioDoContrato,
  faturavelEmDaCompetencia,
  vencimentoPelaCondicao,
  vencimentoPeloDia,
} from './calendarioDeFaturamento'

export interface ContextoDoVencimento {
  cliente?: { calendarioFaturamento?: unknown } | null
  calendarioUtil?: CalendarioDeDiasUteis | null
  atesto?: string | null
}

/** Pela condição combinada e, sem ela, pelo dia de vencimento; "" quando o contrato não diz nenhum dos dois. */
export function vencimentoDoContrato(
  contrato: Contrato,
  competencia: Mes,
  { cliente = null, calendarioUtil, atesto }: ContextoDoVencimento,
): Pick<Fatura, 'vencimentoPor'> & { dataVencimento: string } {
  const { diaVencimento } = contrato
  const calendario = calendarioDoContrato(contrato, cliente)
  const { condicao } = calendario
  const { faturavelEm } = faturavelEmDaCompetencia(competencia, calendario)
  // Without a condition this stays falsy and the contract's due day decides below.
  const contado =
    condicao && vencimentoPelaCondicao({ competencia, diaVencimento, condicao, faturavelEm, calendarioUtil, atesto })
  if (!contado) return { dataVencimento: vencimentoPeloDia(competencia, diaVencimento) }
  const { data, ...vencimentoPor } = contado
  // Spreading false adds nothing, so a 'dia-fixo' date comes back with no vencimentoPor key.
  return { dataVencimento: data, ...(condicao.tipo !== 'dia-fixo' && { vencimentoPor }) }
}

/** O que se contava de um dia por vir conta-se da emissão. */
export function vencimentoAoEmitir(
  { dataVencimento, vencimentoPor, competencia = '' }: Pick<Fatura, 'dataVencimento' | 'vencimentoPor' | 'competencia'>,
  emissao: Dia,
  { calendarioUtil, atesto }: ContextoDoVencimento,
): Pick<Fatura, 'dataVencimento' | 'vencimentoPor'> {
  const { condicao, estimado } = vencimentoPor ?? {}
  // The issue day stands in for faturavelEm too, since the real date is now known. No contract is
  // at hand here, hence the undefined diaVencimento.
  const dias = { competencia, diaVencimento: undefined, faturavelEm: emissao, emissao, calendarioUtil, atesto }
  const contado = estimado && condicao && vencimentoPelaCondicao({ ...dias, condicao })
  if (!contado) return { dataVencimento }
  const { data, ...como } = contado
  return { dataVencimento: data, vencimentoPor: como }
}
