import { noServidor } from '@nuvem/cliente/funcoes'

/** O que o servidor tem a avisar do que fez, uma frase de cada vez. */
export const frasesDoAviso = ({ aviso }: { aviso?: string }): string[] => aviso?.split('\n') ?? []

export const compraAcao = noServidor<typeof import('./servidor/compraAcao.funcao')>('compraAcao')
