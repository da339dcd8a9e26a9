/*
 * Declares two SO_ADMIN screens; the audit one also demands read access to 'logs', even when
 * granted.
 */
import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasDados: readonly DefinicaoDeTela[] = [
  {
    key: 'logs',
    rotulo: 'Auditoria',
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['logs'],
    somenteQuemLeDados: true,
  },
  { key: 'arquivos', rotulo: 'Espaço de arquivos', secao: 'administracao', roles: SO_ADMIN },
]
