/*
 * Pairs the S-1299 builder with 'repete', not 'retifica', after acceptance.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS1299 } from '../montarPeriodicos'

export default tipoDeEvento({ montar: montarS1299, foraDeGerar: true, depoisDeAceito: 'repete' })
