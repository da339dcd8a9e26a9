/*
 * Declares the fleet screens; inspections open for NA_RUA, control for CAMPO, and both need
 * 'veiculos'.
 */
import { CAMPO, NA_RUA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasFrota: readonly DefinicaoDeTela[] = [
  { key: 'frota', rotulo: 'Controle de Frota', secao: 'frota', roles: CAMPO, colecoes: ['veiculos'] },
  { key: 'vistoria-frota', rotulo: 'Vistorias', secao: 'frota', roles: NA_RUA, colecoes: ['veiculos'] },
]
