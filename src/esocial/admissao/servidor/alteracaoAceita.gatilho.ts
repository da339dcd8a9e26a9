import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

/** A mudança pode ter sido desfeita enquanto o evento dela estava com o governo. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    depois?.codigo === 'S-2206' && depois.situacao === 'aceito' && antes?.situacao === 'enviado',
  async executar({ ambiente, depois }, { banco }) {
    const { referencia, entrada } = depois!
    const { naMesaDoServidor } = await import('../../eventos/servidor/mesa')
    const { excluirS2206DoDia } = await import('./mudancaDesfeita')
    if (referencia?.funcionarioId && entrada?.dtAlteracao)
      await naMesaDoServidor(banco, ambiente, mesa =>
        excluirS2206DoDia(mesa, referencia.funcionarioId!, entrada.dtAlteracao!),
      )
  },
})
