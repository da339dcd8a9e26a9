import type { Mes } from '@/data/calendario/dias'

/** Coleção `folhas_fechadas`: o fechamento de um mês, de uma empresa ou de todas. */
export interface FolhaFechada {
  id: string
  competencia: Mes
  empresaId?: string | null
  /** O mês inteiro foi reaberto. */
  reabertaEm?: string | null
}

export const idDaFolhaFechada = (competencia: Mes, empresaId?: string | null): string =>
  empresaId?.trim() ? `${competencia}__${empresaId.trim()}` : competencia

/** O fechamento que vale para a empresa no mês: o dela, ou o de todas. */
export function folhaFechadaVigente<F extends FolhaFechada>(
  fechadas: readonly F[],
  competencia: Mes,
  empresaId?: string | null,
): F | null {
  const vigente = (id: string) => fechadas.find(fechada => fechada.id === id && !fechada.reabertaEm)
  return vigente(idDaFolhaFechada(competencia, empresaId)) ?? vigente(competencia) ?? null
}
