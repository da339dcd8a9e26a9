/*
 * Pairs the S-1298 builder with 'repete', not 'retifica', after acceptance.
 */
import { tipoDeEvento } from '../../eventos/servidor/tipoDeEvento'
import { montarS1298 } from '../montarPeriodicos'

export default tipoDeEvento({ montar: montarS1298, foraDeGerar: true, depoisDeAceito: 'repete' })
