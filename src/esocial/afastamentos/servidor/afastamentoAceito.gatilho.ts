import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

/** O atestado ou as férias podem ter mudado de dias, ou sido cancelados, enquanto o evento estava com o governo. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    depois?.codigo === 'S-2230' && depois.situacao === 'aceito' && antes?.situacao === 'enviado',
  async executar({ ambiente, depois }, { banco }) {
    const funcionarioId = depois?.referencia?.funcionarioId
    const { naMesaDoServidor } = await import('../../eventos/servidor/mesa')
    const { acompanharAfastamentos } = await import('./acompanharAfastamentos')
    if (funcionarioId) await naMesaDoServidor(banco, ambiente, mesa => acompanharAfastamentos(mesa, funcionarioId))
  },
})
