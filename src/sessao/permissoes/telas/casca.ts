/*
 * Declares two SO_ADMIN screens, which head the 'administracao' section because the registry lists
 * this array first.
 */
import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasCasca: readonly DefinicaoDeTela[] = [
  { key: 'usuarios', rotulo: 'Usuários & Permissões', secao: 'administracao', roles: SO_ADMIN, colecoes: ['usuarios'] },
  { key: 'identidade', rotulo: 'Identidade Visual', secao: 'administracao', roles: SO_ADMIN },
]
