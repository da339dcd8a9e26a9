import { noServidor } from '@nuvem/cliente/funcoes'

export const compraAcao = noServidor<typeof import('./servidor/compraAcao.funcao')>('compraAcao')
