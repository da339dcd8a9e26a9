/*
 * Declares the screens of the 'saas' section as plain data, each limited to the SO_ADMIN roles and
 * also flagged superAdminOnly.
 */
import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasPlataforma: readonly DefinicaoDeTela[] = [
  { key: 'saas-clientes', rotulo: 'Painel do Dono', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
  { key: 'fluxo-de-dados', rotulo: 'Fluxo de dados', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
  { key: 'gerador', rotulo: 'Dados de demonstração', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
]
