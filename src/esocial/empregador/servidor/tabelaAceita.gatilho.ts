import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { EventoEsocial } from '../../tipos'
import { TABELAS_DA_EMPRESA } from '../dadosDaEmpresa'

/** O que mudou na empresa enquanto a tabela ia ao governo só agora pode virar uma alteração. */
export default gatilho<EventoEsocial>({
  colecao: 'esocial_eventos',
  quando: ({ antes, depois }) =>
    antes?.situacao === 'enviado' && depois?.situacao === 'aceito' && TABELAS_DA_EMPRESA.includes(depois.codigo),
  async executar({ ambiente, depois }, { banco }) {
    const { naMesaDoServidor } = await import('../../eventos/servidor/mesa')
    const { acompanharEmpresa } = await import('./acompanharEmpresa')
    await naMesaDoServidor(banco, ambiente, mesa => acompanharEmpresa(mesa, depois!.empresaId!))
  },
})
