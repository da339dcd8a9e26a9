/*
 * Declares the two tax-filing screens of 'rh'; being granted one is not enough without read access
 * to its events collection.
 */
import { DP, FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasEsocial: readonly DefinicaoDeTela[] = [
  {
    key: 'esocial',
    rotulo: 'Central do eSocial',
    secao: 'rh',
    roles: DP,
    colecoes: ['esocial_eventos'],
    somenteQuemLeDados: true,
  },
  {
    key: 'reinf',
    rotulo: 'EFD-Reinf',
    secao: 'rh',
    roles: FOLHA,
    colecoes: ['reinf_eventos'],
    somenteQuemLeDados: true,
  },
]
