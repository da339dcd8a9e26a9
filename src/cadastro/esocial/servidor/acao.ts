import { definicaoDeAcao } from '@nuvem/servidor/funcoes/acao'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'

export interface RegraDaAcao {
  /** Entre Admin e RH; sem isto, os que podem editar. */
  quem?: (ator: Ator) => boolean
}

export const idDeRegistro = z.string().regex(/^[\w-]{1,200}$/)

/**
 * Uma ação de `esocialAcao`. Quando a entrada tem `empresaId` ou `funcionarioId`, os limites de quem pede já chegam
 * conferidos. Para recusar, lance `RecusaDoEsocial`.
 */
export const acaoDoEsocial = definicaoDeAcao<Contexto, RegraDaAcao>()
