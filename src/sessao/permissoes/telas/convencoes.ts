/*
 * Declares three 'rh' screens for DP: payslips, unions and company pay items, each tied to a
 * collection of its own.
 */
import { DP } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasConvencoes: readonly DefinicaoDeTela[] = [
  { key: 'contracheques', rotulo: 'Contracheques', secao: 'rh', roles: DP, colecoes: ['contracheques'] },
  { key: 'sindicatos', rotulo: 'Sindicatos e Convenções', secao: 'rh', roles: DP, colecoes: ['sindicatos'] },
  { key: 'rubricas-da-empresa', rotulo: 'Rubricas da empresa', secao: 'rh', roles: DP, colecoes: ['esocial_tabelas'] },
]
