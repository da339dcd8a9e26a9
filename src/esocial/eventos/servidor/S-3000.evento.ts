/*
 * Ties the S-3000 event type to its builder, montarS3000.
 */
import { type EntradaDaExclusao, montarS3000 } from '../montarS3000'
import { tipoDeEvento } from './tipoDeEvento'

export default tipoDeEvento<EntradaDaExclusao>({ montar: montarS3000 })
