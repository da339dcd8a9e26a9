import { DP, EQUIPE, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasDocumentos: readonly DefinicaoDeTela[] = [
  {
    key: 'cartas-apresentacao',
    label: 'Cartas de apresentação',
    secao: 'documentos',
    roles: DP,
    colecoes: ['cartas_apresentacao'],
  },
  { key: 'crachas', label: 'Crachás', secao: 'documentos', roles: DP, colecoes: ['funcionarios'] },
  { key: 'documentos', label: 'Cofre de Documentos', secao: 'documentos', roles: EQUIPE, colecoes: ['documentos'] },
  {
    key: 'modelos-documentos',
    label: 'Modelos de documentos',
    secao: 'documentos',
    roles: DP,
    colecoes: ['modelos_documentos'],
  },
  { key: 'central-layout', label: 'Central de Layout', secao: 'documentos', roles: SO_ADMIN },
]
