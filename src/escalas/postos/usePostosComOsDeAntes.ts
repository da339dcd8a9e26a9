import { noServidor } from '@nuvem/cliente/funcoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useComOsDeAntes } from '@/data/leituras/useComOsDeAntes'
import type { PostoDeAntes } from './servidor/postosQueMudaram.funcao'

const pedir = noServidor<typeof import('./servidor/postosQueMudaram.funcao')>('postosQueMudaram')

/** Também os que já foram de um cliente que a pessoa alcança: os dias de então ainda se escolhem por eles. */
export const usePostosComOsDeAntes = () => useComOsDeAntes<PostoDeAntes>('postos', useCollection('postos'), pedir)
