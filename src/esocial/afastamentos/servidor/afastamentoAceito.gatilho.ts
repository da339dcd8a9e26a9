import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

/** O atestado ou as férias podem ter mudado, sumido ou voltado enquanto o evento, ou a exclusão dele, estava com o governo. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    (depois?.codigo === 'S-2230' || depois?.referencia?.codigoExcluido === 'S-2230') &&
    (antes?.situacao === 'enviado' || antes?.situacao === 'na_fila') &&
    (depois.situacao === 'aceito' || depois.situacao === 'rejeitado'),
  async executar({ ambiente, depois }, { banco }) {
    const funcionarioId = depois?.referencia?.funcionarioId
    const { acompanharAfastamentos } = await import('./acompanharAfastamentos')
    if (funcionarioId) await acompanharAfastamentos(banco, ambiente, funcionarioId)
  },
})
