import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'

export interface AcaoDaEscolta<Entrada = unknown, Saida = object> {
  entrada: z.ZodType<unknown, Entrada>
  executar: (entrada: never, contexto: Contexto) => Promise<Saida>
}

export const idDeRegistro = z.string().regex(/^[\w-]{1,200}$/)

/**
 * Uma ação de `escoltaAcao`, chamada pelo nome do arquivo: "{acao}.acaoDaEscolta.ts". Quem pode fazê-la decide-se em
 * `abrirEscolta`, que toda ação sobre uma missão chama.
 */
export const acaoDaEscolta = <E extends z.ZodType, Saida extends object>(definicao: {
  entrada: E
  executar: (entrada: z.output<E>, contexto: Contexto) => Promise<Saida>
}) => definicao as AcaoDaEscolta<z.input<E>, Saida>
