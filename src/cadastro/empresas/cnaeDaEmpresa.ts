/*
 * Gives the CNAE as digits only, from cnaePreponderante or else from fiscal.
 */
import { soDigitos } from '@/data/texto/basico'
import type { Empresa } from '../tipos'

export const cnaeDaEmpresa = ({ cnaePreponderante, fiscal }: Pick<Empresa, 'cnaePreponderante' | 'fiscal'>): string =>
  soDigitos(cnaePreponderante || fiscal?.cnae)
