/*
 * Declares the stockroom and asset screens, all of which the extra role 'Suprimentos' also opens,
 * including the import that otherwise belongs to SO_ADMIN.
 */
import { CAMPO, EQUIPE, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The last four depend on 'ativos' and so share the same data readers, although their roles
 * differ; only the first depends on 'almox_itens'.
 */
export const telasAlmoxarifado: readonly DefinicaoDeTela[] = [
  {
    key: 'almoxarifado',
    rotulo: 'Almoxarifado',
    secao: 'almoxarifado',
    roles: EQUIPE,
    extras: ['Suprimentos'],
    colecoes: ['almox_itens'],
  },
  {
    key: 'equipamentos',
    rotulo: 'Patrimônio',
    secao: 'almoxarifado',
    roles: EQUIPE,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'importacao-bens',
    rotulo: 'Importar bens',
    secao: 'almoxarifado',
    roles: SO_ADMIN,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'auditoria-posto',
    rotulo: 'Auditoria de bens no posto',
    secao: 'almoxarifado',
    roles: CAMPO,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'ler-codigo',
    rotulo: 'Ler código',
    secao: 'almoxarifado',
    roles: CAMPO,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
]
