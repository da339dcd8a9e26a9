/*
 * Puts each rectification under the entry it ultimately corrects. Entries without retificaId open
 * the groups; the others are sorted by em, and inicioDe follows their retificaId links back to a
 * group. Those whose chain reaches no group come back as groups of their own, flagged orfa, and
 * the final sort places everything by em.
 */
import type { OcorrenciaDoEvento } from '../tiposDaNoite'

export interface GrupoDeOcorrencias {
  ocorrencia: OcorrenciaDoEvento
  retificacoes: OcorrenciaDoEvento[]
  /** Retifica um registro que não está na lista. */
  orfa: boolean
}

/** Uma retificação pode corrigir outra: todas ficam sob a ocorrência em que a corrente começou. */
export function agruparOcorrencias(ocorrencias: readonly OcorrenciaDoEvento[]): GrupoDeOcorrencias[] {
  const porId = new Map(ocorrencias.map(o => [o.id, o]))
  const grupos = new Map<string, GrupoDeOcorrencias>()
  for (const ocorrencia of ocorrencias)
    if (!ocorrencia.retificaId) grupos.set(ocorrencia.id, { ocorrencia, retificacoes: [], orfa: false })

  const inicioDe = (retificacao: OcorrenciaDoEvento): GrupoDeOcorrencias | undefined => {
    // Visited ids stop a circular chain: if A rectifies B and B rectifies A, the walk returns to
    // A, finds no group, and both come out as orphans.
    const vistas = new Set<string>()
    let atual: OcorrenciaDoEvento | undefined = retificacao
    while (atual?.retificaId && !vistas.has(atual.id)) {
      vistas.add(atual.id)
      atual = porId.get(atual.retificaId)
    }
    return atual && grupos.get(atual.id)
  }
  const retificacoes = ocorrencias.filter(o => o.retificaId).sort((a, b) => a.em.localeCompare(b.em))
  const soltas = retificacoes.filter(r => {
    const grupo = inicioDe(r)
    grupo?.retificacoes.push(r)
    return !grupo
  })
  return [...grupos.values(), ...soltas.map(ocorrencia => ({ ocorrencia, retificacoes: [], orfa: true }))].sort(
    (a, b) => a.ocorrencia.em.localeCompare(b.ocorrencia.em) || Number(a.orfa) - Number(b.orfa),
  )
}
