/*
 * Builds small municipal bases for the tests: naBase makes one service entry and baseCom wraps
 * entries in Niterói, with the caller's fields spread last so they override the defaults.
 */
import { BASE_MUNICIPAL, type BaseMunicipal, type MunicipioNaBase, type ServicoNaBase } from './baseMunicipal'

export const NITEROI = '3303302'

export const naBase = (cTribNac: string, resto: Partial<ServicoNaBase>): ServicoNaBase => ({
  cTribNac,
  norma: 'Lei 1',
  verificado: true,
  ...resto,
})

/** Uma base só com Niterói, e com dados inventados. */
export const baseCom = (niteroi: Partial<MunicipioNaBase>): BaseMunicipal => ({
  ...BASE_MUNICIPAL,
  municipios: [
    { ibge: NITEROI, nome: 'Niterói', caminho: 'direto', emissorVerificado: true, servicos: [], ...niteroi },
  ],
})
