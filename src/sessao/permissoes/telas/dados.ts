import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasDados: readonly DefinicaoDeTela[] = [
  {
    key: 'logs',
    label: 'Auditoria',
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['logs'],
    somenteQuemLeDados: true,
  },
  { key: 'arquivos', label: 'Espaço de arquivos', secao: 'administracao', roles: SO_ADMIN },
]
