import { onde } from '@nuvem/cliente/banco'
import { type ComLinhas, juntarLinhas } from '@nuvem/comum/linhas'
import { lerUmaVez } from './umaVez'

/** O registro com todas as suas linhas. Para acompanhá-lo, ouça o cabeçalho e leia de novo quando ele mudar. */
export const lerComLinhas = <T, Campo extends keyof T & string>(forma: ComLinhas<T, Campo>, id: string) =>
  juntarLinhas(forma, id, (colecao, filtro) => lerUmaVez(colecao, onde(...filtro)))
