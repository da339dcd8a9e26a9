import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'
import { cuidaDoEsocial } from '../direitos'

export interface AcaoDoEsocial<Entrada = unknown, Saida = object> {
  entrada: z.ZodType<unknown, Entrada>
  quem: (ator: Ator) => boolean
  executar: (entrada: never, contexto: Contexto) => Promise<Saida>
}

export const idDeRegistro = z.string().regex(/^[\w-]{1,200}$/)

/**
 * Uma ação de `esocialAcao`, chamada pelo nome do arquivo: "{acao}.acao.ts". Quando a entrada tem `empresaId` ou
 * `funcionarioId`, os limites de quem pede já chegam conferidos. Para recusar, lance `RecusaDoEsocial`.
 */
export const acaoDoEsocial = <E extends z.ZodType, Saida extends object>(definicao: {
  entrada: E
  /** Entre Admin e RH; sem isto, os que podem editar. */
  quem?: (ator: Ator) => boolean
  executar: (entrada: z.output<E>, contexto: Contexto) => Promise<Saida>
}) => ({ quem: cuidaDoEsocial, ...definicao }) as AcaoDoEsocial<z.input<E>, Saida>
