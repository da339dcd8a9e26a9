import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasCasca: readonly DefinicaoDeTela[] = [
  { key: 'usuarios', label: 'Usuários & Permissões', secao: 'administracao', roles: SO_ADMIN, colecoes: ['usuarios'] },
  { key: 'identidade', label: 'Identidade Visual', secao: 'administracao', roles: SO_ADMIN },
]
