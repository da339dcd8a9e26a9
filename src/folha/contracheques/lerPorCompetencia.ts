/*
 * Reads a collection's documents for the given months, within what the current user may query, and
 * returns them by id.
 */
import { lerConsulta, onde } from '@nuvem/cliente/banco'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Mes } from '@/data/calendario/dias'
import { consultaDaPessoa } from '@/data/leituras/portao'
import { lerAtorAtual } from '@/sessao/atual'

const COMPETENCIAS_POR_CONSULTA = 10

/** Só do servidor: pela cópia do aparelho, um contracheque com ciência pareceria novo e seria gravado por cima. */
export async function lerPorCompetencia<T extends { id: string }>(colecao: string, meses: readonly Mes[]) {
  const ator = lerAtorAtual()
  if (!ator) throw new ErroDaNuvem('unauthenticated', 'Entre no sistema para continuar.')
  const competencias = [...new Set(meses)]
  const porId = new Map<string, T>()
  // Repeated months were removed above, so 23 distinct ones take three queries, of 10, 10 and 3.
  for (let i = 0; i < competencias.length; i += COMPETENCIAS_POR_CONSULTA) {
    const destas = onde('competencia', 'in', competencias.slice(i, i + COMPETENCIAS_POR_CONSULTA))
    const { docs } = await lerConsulta(consultaDaPessoa(ator, colecao, destas), { de: 'servidor' })
    // The id comes last so that the document's own id wins over a stored field of that name.
    for (const doc of docs) porId.set(doc.id, { ...doc.data<T>(), id: doc.id })
  }
  return porId
}
