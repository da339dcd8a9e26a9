import { noServidor } from '@nuvem/cliente/funcoes'

/** Tudo o que o mês fechado ou a alçada guardam passa por aqui. */
export const acaoDaFatura = noServidor<typeof import('../servidor/acaoDaFatura.funcao')>('acaoDaFatura')
