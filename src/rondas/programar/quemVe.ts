import type { Ronda } from '../tipos'

type DeQuemE = Partial<Pick<Ronda, 'postoId' | 'funcionarioId' | 'guardas'>>

/** O telefone do posto e o de cada pessoa que faz a ronda. */
export const visivelA = ({ postoId, funcionarioId, guardas = [] }: DeQuemE): string[] => [
  ...new Set([postoId, funcionarioId, ...guardas.map(guarda => guarda.funcionarioId)].filter(id => !!id) as string[]),
]
