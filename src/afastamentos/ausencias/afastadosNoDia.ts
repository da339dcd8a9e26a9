/*
 * Reduces a ledger of movements to the people on leave on one day, sorted by name. Movements that
 * pass the filters compete for one map entry per person, and the one ending later replaces the
 * other. Without a postoId, movements from every post count.
 */
import { type Dia, diasEntre } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { MovimentoDoPosto } from '@/escalas/tipos'
import { motivoDaAusencia } from '../motivos'

export interface AfastadoNoDia {
  funcionarioId: string
  funcionarioNome: string
  motivo: string
  rotulo: string
  de: Dia
  ate: Dia
  /** Contando o próprio dia. */
  faltam: number
}

/** Pelo livro do posto; de quem tem dois afastamentos no dia, vale o que acaba por último. */
export function afastadosNoDia(movimentos: readonly MovimentoDoPosto[], dia: Dia, postoId?: string): AfastadoNoDia[] {
  const porPessoa = new Map<string, AfastadoNoDia>()
  for (const movimento of movimentos) {
    if (movimento.tipo !== 'afastamento' || (postoId && movimento.postoId !== postoId)) continue
    const { funcionarioId } = movimento
    const de = String(movimento.de ?? '').slice(0, 10)
    const ate = String(movimento.ate || de).slice(0, 10)
    // Days compare as ISO text. On equal end dates the first movement read stays, and one with no
    // dates is skipped.
    if (dia < de || dia > ate || (porPessoa.get(funcionarioId)?.ate ?? '') >= ate) continue
    const motivo = movimento.motivo ?? ''
    // On the 10th, with ate on the 12th, faltam is 2 + 1 = 3.
    porPessoa.set(funcionarioId, {
      funcionarioId,
      funcionarioNome: movimento.funcionarioNome || 'Colaborador',
      de,
      ate,
      motivo,
      rotulo: motivoDaAusencia(motivo).rotulo,
      faltam: (diasEntre(dia, ate) ?? 0) + 1,
    })
  }
  return [...porPessoa.values()].sort((a, b) => compararTexto(a.funcionarioNome, b.funcionarioNome))
}
