import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    depois?.codigo === 'S-2200' && depois.situacao === 'aceito' && !depois.substitui && antes?.situacao === 'enviado',
  async executar({ ambiente, depois }, { banco }) {
    const funcionarioId = depois?.referencia?.funcionarioId
    const { mudancasDepoisDaAdmissao } = await import('./acompanharFicha')
    if (funcionarioId) await mudancasDepoisDaAdmissao(banco, ambiente, funcionarioId)
  },
})
