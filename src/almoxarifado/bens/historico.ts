import type { EventoDoAtivo } from '../tipos'

type NaHistoria = Pick<EventoDoAtivo, 'id' | 'tipo' | 'quando' | 'estornaEventoId'>

const emTexto = (quando: string | undefined): string => quando ?? ''

export const ordenarEventosDoAtivo = <E extends Pick<EventoDoAtivo, 'quando'>>(eventos: readonly E[]): E[] =>
  eventos.toSorted((a, b) => {
    const antes = emTexto(a.quando)
    const depois = emTexto(b.quando)
    if (antes === depois) return 0
    return antes < depois ? -1 : 1
  })

/** O que aconteceu de fato, em ordem: sem os estornos e sem o que eles desfizeram. */
export function eventosEfetivos<E extends NaHistoria>(eventos: readonly E[]): E[] {
  const desfeitos = new Set(eventos.filter(({ tipo }) => tipo === 'estorno').map(e => e.estornaEventoId))
  return ordenarEventosDoAtivo(eventos).filter(({ id, tipo }) => tipo !== 'estorno' && !desfeitos.has(id))
}
