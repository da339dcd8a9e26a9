import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Lotacao } from '@/escalas/tipos'

/**
 * A ficha de quem chega grava-se um instante antes da lotação, que diz a jornada. E a admissão que ainda não saiu vai com o sindicato
 * e o horário do posto em que a pessoa afinal começa. Depois dela, quem muda de posto pode mudar de sindicato.
 */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  async executar({ ambiente, antes, depois }, { banco }) {
    const { naMesaDoServidor } = await import('../../eventos/servidor/mesa')
    const { tentarDeNovo } = await import('../../servidor/tentarDeNovo')
    const { acompanharAdmissao } = await import('./acompanharFicha')
    const { acompanharLotacao } = await import('./acompanharLotacao')
    for (const funcionarioId of new Set([antes?.funcionarioId, depois?.funcionarioId])) {
      if (!funcionarioId) continue
      await naMesaDoServidor(banco, ambiente, mesa => acompanharAdmissao(mesa, funcionarioId))
      await tentarDeNovo(banco, ambiente, ['funcionarioId', '==', funcionarioId])
    }
    await acompanharLotacao(banco, ambiente, antes, depois)
  },
})
