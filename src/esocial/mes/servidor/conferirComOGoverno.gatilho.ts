/*
 * Starts the check when a lote's situacao changes to 'processado' or 'rejeitado', leaving out
 * grupo 1, deletions and writes that keep the same situacao.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { LoteEsocial } from '../../tipos'

export default gatilho<LoteEsocial>({
  colecao: 'esocial_lotes',
  quando: ({ antes, depois }) =>
    !!depois &&
    depois.grupo !== 1 &&
    antes?.situacao !== depois.situacao &&
    ['processado', 'rejeitado'].includes(depois.situacao),
  async executar({ ambiente, id, depois }, { banco }) {
    const { conferirDepoisDoLote } = await import('./conferirDepoisDoLote')
    await conferirDepoisDoLote(banco, ambiente, { ...depois!, id })
  },
})
