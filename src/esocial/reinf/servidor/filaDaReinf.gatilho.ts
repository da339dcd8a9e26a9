import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { COLECOES_DA_FILA } from '../../eventos/colecoes'
import { eventosDaVez } from './eventosDaVez'

/** A chamada de cada minuto é uma só para o eSocial e a Reinf. */
export default gatilho({
  colecao: COLECOES_DA_FILA.chamadas,
  async executar({ ambiente }, meios) {
    for (const empresaId of new Set((await eventosDaVez(meios.banco, ambiente)).map(evento => evento.empresaId))) {
      const { rodarAFilaDaReinf } = await import('./filaDaReinf')
      await rodarAFilaDaReinf(meios, ambiente, empresaId)
    }
  },
})
