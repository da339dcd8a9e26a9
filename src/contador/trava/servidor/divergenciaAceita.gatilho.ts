/*
 * Runs the lock check again when a divergence of origin religada becomes aceita; later writes to
 * one already accepted do not fire it.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { DIVERGENCIAS, type DivergenciaDaCentral } from '../../valores/tipos'

export default gatilho<DivergenciaDaCentral>({
  colecao: DIVERGENCIAS,
  quando: ({ antes, depois }) =>
    depois?.origem === 'religada' && depois.situacao === 'aceita' && antes?.situacao !== 'aceita',
  executar: async ({ ambiente }, { banco }) => (await import('./religarATrava')).religarATrava(banco, ambiente),
})
