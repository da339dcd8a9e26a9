import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

/** A ficha pode ter mudado, ou a mudança ter sido desfeita, enquanto o evento dela estava com o governo. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    (depois?.codigo === 'S-2205' || depois?.codigo === 'S-2206') &&
    depois.situacao === 'aceito' &&
    antes?.situacao === 'enviado',
  async executar({ ambiente, id, depois }, { banco }) {
    const { acompanharAlteracaoAceita } = await import('./acompanharFicha')
    await acompanharAlteracaoAceita(banco, ambiente, { ...depois!, id })
  },
})
