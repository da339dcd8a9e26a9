/*
 * When the government accepts an S-2200 that was 'enviado', follows up with what changed
 * afterwards, first in the ficha and then in the postings.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  // An S-2200 that replaces another (`substitui`) does not set this off.
  quando: ({ antes, depois }) =>
    depois?.codigo === 'S-2200' && depois.situacao === 'aceito' && !depois.substitui && antes?.situacao === 'enviado',
  async executar({ ambiente, depois }, { banco }) {
    const funcionarioId = depois?.referencia?.funcionarioId
    if (!funcionarioId) return
    const { mudancasDepoisDaAdmissao } = await import('./acompanharFicha')
    const { postosDepoisDaAdmissao } = await import('./acompanharLotacao')
    await mudancasDepoisDaAdmissao(banco, ambiente, funcionarioId)
    await postosDepoisDaAdmissao(banco, ambiente, funcionarioId)
  },
})
