/*
 * Declares the accounting screen, which even when granted opens only for readers of
 * 'contabil_acessos', and exports its label.
 */
import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const NOME_DA_CENTRAL_CONTABIL = 'Central Contábil'

export const telasContador: readonly DefinicaoDeTela[] = [
  {
    key: 'central-contador',
    rotulo: NOME_DA_CENTRAL_CONTABIL,
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['contabil_acessos'],
    somenteQuemLeDados: true,
  },
]
