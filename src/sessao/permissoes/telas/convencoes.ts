import { DP } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasConvencoes: readonly DefinicaoDeTela[] = [
  { key: 'contracheques', label: 'Contracheques', secao: 'rh', roles: DP, colecoes: ['contracheques'] },
  { key: 'sindicatos', label: 'Sindicatos e Convenções', secao: 'rh', roles: DP, colecoes: ['sindicatos'] },
  { key: 'rubricas-da-empresa', label: 'Rubricas da empresa', secao: 'rh', roles: DP, colecoes: ['esocial_tabelas'] },
]
