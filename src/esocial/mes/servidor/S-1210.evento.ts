/*
 * Pairs the S-1210 builder with 'retifica' as its step after acceptance.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS1210 } from '../montarPeriodicos'

export default tipoDeEvento({ montar: montarS1210, foraDeGerar: true, depoisDeAceito: 'retifica' })
