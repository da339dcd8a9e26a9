import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Lotacao } from '@/escalas/tipos'

/** A ficha de quem chega grava-se um instante antes da lotação, que diz a jornada. */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  async executar({ ambiente, antes, depois }, { banco }) {
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    for (const funcionarioId of new Set([antes?.funcionarioId, depois?.funcionarioId]))
      if (funcionarioId) await tentarDeNovo(banco, ambiente, ['funcionarioId', '==', funcionarioId])
  },
})
