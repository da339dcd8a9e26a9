import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Veiculo } from '@/frota/tipos'
import { corrigirPlanejadas } from './corrigirPlanejadas'

/** O cliente, e quem manda parar a viatura na estrada, leem a placa da missão. */
export default gatilho<Veiculo>({
  colecao: 'veiculos',
  quando: ({ antes, depois }) =>
    !!antes && !!depois && (antes.placa !== depois.placa || antes.modelo !== depois.modelo),
  executar: ({ ambiente, id, depois }, { banco }) =>
    corrigirPlanejadas(
      banco,
      ambiente,
      ({ viaturas }) => viaturas?.some(({ veiculoId }) => veiculoId === id),
      ({ viaturas }) => {
        const { placa = '', modelo: nome = '' } = depois!
        return { viaturas: viaturas.map(um => (um.veiculoId === id ? { ...um, placa, nome } : um)) }
      },
    ),
})
