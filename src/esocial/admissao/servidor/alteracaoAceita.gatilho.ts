import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'

/** O que se corrigiu entretanto numa admissão que se ia excluir só vai se ela afinal fica. */
const desistiuDeExcluirAAdmissao = (antes?: EventoEsocial | null, depois?: EventoEsocial | null) =>
  depois?.referencia?.codigoExcluido === 'S-2200' &&
  depois.situacao === 'descartado' &&
  antes?.situacao !== 'descartado'

/** Só o que mudou na ficha depois de o evento sair, e as mudanças que se excluíram: num lote de milhares, quase nenhum. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    desistiuDeExcluirAAdmissao(antes, depois) ||
    (!!depois &&
      ((depois.fichaMudou && ['S-2200', 'S-2205', 'S-2206'].includes(depois.codigo)) ||
        depois.referencia?.codigoExcluido === 'S-2206') &&
      (depois.situacao === 'aceito' || depois.situacao === 'rejeitado') &&
      antes?.situacao === 'enviado'),
  async executar({ ambiente, id, depois }, { banco }) {
    const { acompanharResposta } = await import('./acompanharFicha')
    await acompanharResposta(banco, ambiente, { ...depois!, id })
  },
})
