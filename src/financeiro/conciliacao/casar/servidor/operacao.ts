import type { z } from 'zod'
import type { Mesa } from './mesa'

export const operacao = <E extends z.ZodObject, Saida>(
  entrada: E,
  executar: (pedido: z.output<E>, mesa: Mesa) => Promise<Saida>,
) => ({ entrada, executar })
