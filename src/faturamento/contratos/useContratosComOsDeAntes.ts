import { noServidor } from '@nuvem/cliente/funcoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useComOsDeAntes } from '@/data/leituras/useComOsDeAntes'

const pedir = noServidor<typeof import('./servidor/contratosQueMudaram.funcao')>('contratosQueMudaram')

/** Também os que já foram de um cliente, ou empresa, que a pessoa alcança: os meses de então ainda são ela que os cobra. */
export const useContratosComOsDeAntes = () => useComOsDeAntes('contratos', useCollection('contratos'), pedir)
