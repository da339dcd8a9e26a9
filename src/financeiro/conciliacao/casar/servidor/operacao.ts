/*
 * Ties an input schema to its executor, whose request type follows from it.
 */
import type { z } from 'zod'
import type { MesaDaConciliacao } from './mesa'

export const operacao = <E extends z.ZodObject, Saida>(
  entrada: E,
  executar: (pedido: z.output<E>, mesa: MesaDaConciliacao) => Promise<Saida>,
) => ({ entrada, executar })
