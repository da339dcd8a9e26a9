import { AsyncLocalStorage } from 'node:async_hooks'

const marca = new AsyncLocalStorage<boolean>()

/**
 * Marca o trabalho que o servidor faz por si, como o de uma rotina: no banco, ele e tudo o que chamar deixam sempre lugar a quem
 * está à espera de uma resposta. Nunca o que uma pessoa pediu.
 */
export const semNinguemAEsperar = <R>(trabalho: () => R): R => marca.run(true, trabalho)

/** Faz, no meio de um trabalho marcado, o que já é para outros. */
export const comAlguemAEsperar = <R>(trabalho: () => R): R => marca.run(false, trabalho)

export const ninguemEspera = (): boolean => marca.getStore() === true
