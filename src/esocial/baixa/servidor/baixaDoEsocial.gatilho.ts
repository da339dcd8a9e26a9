import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { COLECOES_DA_BAIXA_DO_ESOCIAL } from '../../eventos/colecoes'
import type { BaixaDoEsocial } from '../tipos'

/** O governo só atende um pedido de cada vez, e um gatilho só roda num processo de cada vez. */
export default gatilho<BaixaDoEsocial>({
  colecao: COLECOES_DA_BAIXA_DO_ESOCIAL.empresas,
  quando: ({ antes, depois }) => !!depois && antes?.chamada !== depois.chamada,
  async executar({ ambiente, id }, meios) {
    const { rodarABaixa } = await import('./rodarABaixa')
    await rodarABaixa(meios, ambiente, id)
  },
})
