import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Ator } from '@/sessao/permissoes/ator'

export interface RegraDaAcao {
  /** Entre Admin e RH; sem isto, os que podem editar. */
  quem?: (ator: Ator) => boolean
}

/**
 * Uma ação de `esocialAcao`. Quando a entrada tem `empresaId` ou `funcionarioId`, os limites de quem pede já chegam
 * conferidos. Para recusar, lance `RecusaDoEsocial`.
 */
export const acaoDoEsocial = definicaoDeAcao<Contexto, RegraDaAcao>()
