/*
 * Reads the person's shifts around the days a posting change would make them work again, and
 * returns the reason against it, or null.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { Lotacao } from '../tipos'
import { diasDeVolta, motivoParaNaoVoltar } from './diasDeVolta'
import { turnosDaPessoa } from './historicoDaEscala'

/** Para quem ainda não tem à mão os turnos da pessoa. */
export async function lerMotivoParaNaoVoltar(antes: Lotacao, depois: Lotacao, dias: readonly Dia[]) {
  // Sorted because the first and last days bound the read, widened by one day on each side.
  const voltam = diasDeVolta(antes, depois, dias).sort()
  if (!voltam.length) return null
  const turnos = await turnosDaPessoa(depois.funcionarioId, somarDias(voltam[0]!, -1), somarDias(voltam.at(-1)!, 1))
  return motivoParaNaoVoltar(depois.funcionarioNome, depois, voltam, turnos)
}
