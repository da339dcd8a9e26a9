/*
 * Pairs the S-1280 builder with 'retifica' as its step after acceptance.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS1280 } from '../montarPeriodicos'

export default tipoDeEvento({ montar: montarS1280, foraDeGerar: true, depoisDeAceito: 'retifica' })
