import type { OrdemDeManutencao } from '../tipos'

/** O que muda na ordem quando se estorna a ida à assistência, ou a volta dela; nulo quando nada muda. */
export function ordemDepoisDosEstornos(
  { situacao, eventoEnvioId, eventoRetornoId }: OrdemDeManutencao,
  desfeitos: ReadonlySet<string>,
): Partial<Record<keyof OrdemDeManutencao, unknown>> | null {
  if (desfeitos.has(eventoEnvioId)) return situacao === 'cancelada' ? null : { situacao: 'cancelada' }
  if (!eventoRetornoId || !desfeitos.has(eventoRetornoId)) return null
  return {
    situacao: 'aberta',
    eventoRetornoId: null,
    concluidaEm: null,
    concluidaPorNome: null,
    cobradoCentavos: null,
  }
}
