import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS2190 } from '../montarS2190'

// A fila sabe mandá-lo, mas nenhuma tela o pede: a admissão vai inteira, pelo S-2200.
export default tipoDeEvento({ montar: montarS2190, foraDeGerar: true })
