/** O que gravar, ou a frase que diz por que não. */
export type Montagem<T> = { corpo: T; erro: null } | { corpo: null; erro: string }

export const montado = <T>(corpo: T): Montagem<T> => ({ corpo, erro: null })
export const recusado = (erro: string): Montagem<never> => ({ corpo: null, erro })
