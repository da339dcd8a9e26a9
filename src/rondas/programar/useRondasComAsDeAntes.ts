import { noServidor } from '@nuvem/cliente/funcoes'
import { useCollection } from '@/data/leituras/ganchos'
import { useComOsDeAntes } from '@/data/leituras/useComOsDeAntes'
import type { ComPassado } from '@/data/passado/passado'
import type { Ronda } from '../tipos'

type RondaComPassado = Ronda & ComPassado

const pedir = noServidor<typeof import('./servidor/rondasQueMudaram.funcao')>('rondasQueMudaram')

/** O cliente só lê, na ronda, até quando ela foi de outro modo: como era nos dias dele, di-lo o servidor. */
const comOQueValia = (ronda: RondaComPassado, { anteriores: dele = [] }: RondaComPassado): RondaComPassado => ({
  ...ronda,
  anteriores: ronda.anteriores?.map(um => dele.find(({ campo, ate }) => campo === um.campo && ate === um.ate) ?? um),
})

/** Também as que já foram de um cliente, ou posto, que a pessoa alcança: as noites de então contam-se por elas. */
export const useRondasComAsDeAntes = () => useComOsDeAntes('rondas', useCollection('rondas'), pedir, comOQueValia)
