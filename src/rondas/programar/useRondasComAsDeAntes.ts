import { noServidor } from '@nuvem/cliente/funcoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useComOsDeAntes } from '@/data/leituras/useComOsDeAntes'

const pedir = noServidor<typeof import('./servidor/rondasQueMudaram.funcao')>('rondasQueMudaram')

/** Também as que já foram de um cliente, ou posto, que a pessoa alcança: as noites de então contam-se por elas. */
export const useRondasComAsDeAntes = () => useComOsDeAntes('rondas', useCollection('rondas'), pedir)
