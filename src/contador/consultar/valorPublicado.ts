/*
 * Puts into words two facts about a published value: whether it is valid on a given day, and who
 * published it.
 */
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { ehHerdado } from '@/data/contador/vigencia'
import { comInicialMaiuscula } from '@/data/texto/basico'

export const SITUACOES_DA_VIGENCIA = {
  valendo: 'Vale hoje',
  futura: 'Ainda vai valer',
  encerrada: 'Já não vale',
  ilegivel: 'Datas ilegíveis',
}
export type SituacaoDaVigencia = keyof typeof SITUACOES_DA_VIGENCIA

/**
 * Checks the shape, not the calendar: 2026-13-45 would pass.
 */
const temFormaDeDia = (dia: unknown): dia is string => typeof dia === 'string' && /^\d{4}-\d{2}-\d{2}$/.test(dia)

export function situacaoDaVigencia(
  { vigencia }: { vigencia?: { inicio?: unknown; fim?: unknown } },
  hoje: string,
): SituacaoDaVigencia {
  const inicio = vigencia?.inicio
  // With no end, today stands in for it, so the value can never count as ended.
  const fim = vigencia?.fim ?? hoje
  // Must precede the comparisons: they compare text, which follows the calendar only in the
  // year-month-day form.
  if (!temFormaDeDia(inicio) || !temFormaDeDia(fim) || !temFormaDeDia(hoje)) return 'ilegivel'
  if (inicio > hoje) return 'futura'
  return fim < hoje ? 'encerrada' : 'valendo'
}

const HERDADO = 'herdado do sistema na linha de base, ainda não conferido'

export function autoriaDaPublicacao(
  valor: Pick<ValorDoContador, 'origem' | 'publicadoPorUid'>,
  nomes: ReadonlyMap<string, string>,
): string {
  const uid = valor.publicadoPorUid
  const nome = uid && nomes.get(uid)
  // An inherited value says so even when the name is known, because it has not been checked yet.
  if (ehHerdado(valor)) return nome ? `${nome} — ${HERDADO}` : comInicialMaiuscula(HERDADO)
  return nome || (uid ? 'Um contador que não está mais na lista' : 'Não registrado')
}
