import type { AreaDeComunicacao } from '@/data/salas/aviso'
import type { Ator } from '@/sessao/permissoes/ator'

const AREAS_DO_PAPEL: Readonly<Record<string, readonly AreaDeComunicacao[]>> = {
  Financeiro: ['financeiro', 'faturamento'],
  RH: ['pessoas', 'assinaturas'],
  Operacional: ['operacoes', 'eventos'],
}

/** De que áreas cada um vê o que saiu; o Admin vê todas. */
export const areasDaPessoa = ({ papeis }: Pick<Ator, 'papeis'>): AreaDeComunicacao[] => [
  ...new Set(papeis.flatMap(papel => AREAS_DO_PAPEL[papel] ?? [])),
]
