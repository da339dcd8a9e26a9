/*
 * Pairs the S-1200 builder with 'retifica' as its step after acceptance.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS1200 } from '../montarPeriodicos'

export default tipoDeEvento({ montar: montarS1200, foraDeGerar: true, depoisDeAceito: 'retifica' })
