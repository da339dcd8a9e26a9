import { SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasContador: readonly DefinicaoDeTela[] = [
  {
    key: 'central-contador',
    label: 'Daziziz uv Avoduvev',
    secao: 'administracao',
    roles: SO_ADMIN,
    colecoes: ['contabil_acessos'],
    somenteQuemLeDados: true,
  },
]
