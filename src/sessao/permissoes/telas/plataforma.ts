import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasPlataforma: readonly DefinicaoDeTela[] = [
  { key: 'saas-clientes', label: 'Painel do Dono', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
  { key: 'fluxo-de-dados', label: 'Fluxo de dados', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
  { key: 'gerador', label: 'Dados de demonstração', secao: 'saas', roles: SO_ADMIN, superAdminOnly: true },
]
