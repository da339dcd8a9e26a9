/*
 * Adapts the door's face step to the check-in screen, searching all candidates without a roster,
 * then adjusting the result. It holds back people registered moments ago and rewrites the line
 * shown for unknown faces.
 */
import type { Descritor } from '@/data/rosto/descritor'
import type { CandidatoDoRosto } from '@/data/rosto/matchFace'
import { olharRosto, type Procura } from '../porta/reconhecer'

const ENTRE_REGISTROS_MS = 6_000

const NINGUEM: ReadonlySet<string> = new Set()
const NENHUM: ReadonlyMap<string, number> = new Map()

interface Olhar {
  candidatos: readonly CandidatoDoRosto[]
  /** Quando cada um se registrou por último nesta tela. */
  recentes: ReadonlyMap<string, number>
  agora: number
}

/** O mesmo olhar da porta, para quem está com a pessoa e pode cadastrá-la na hora. */
export function olharNoCheckin(
  antes: Procura,
  leitura: Descritor | null,
  { candidatos, recentes, agora }: Olhar,
): ReturnType<typeof olharRosto> {
  const passo = olharRosto(antes, leitura, {
    daNoite: [],
    todos: candidatos,
    excluidos: NINGUEM,
    recentes: NENHUM,
    agora,
  })
  const { procura, achado } = passo
  // Someone with no record counts as registered infinitely long ago. During the wait no match is
  // returned, and the previous count of consecutive readings is restored.
  if (achado && agora - (recentes.get(achado.candidate.funcionarioId) ?? Number.NEGATIVE_INFINITY) < ENTRE_REGISTROS_MS)
    return { procura: { ...procura, seguidas: antes.seguidas, linha: 'Registro recente — aguarde.' } }
  if (procura.semNinguem === antes.semNinguem) return passo
  // Counts distinct people, since one person may appear as several candidates.
  const quantos = new Set(candidatos.map(({ funcionarioId }) => funcionarioId)).size
  return { procura: { ...procura, linha: `Rosto não reconhecido · ${quantos} prestador(es) com rosto` } }
}
