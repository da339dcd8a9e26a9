/*
 * Declares the 'documentos' screens and the roles that open them.
 */
import { DP, EQUIPE, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Badges are built on 'funcionarios', so their data readers follow that collection and not the
 * document ones. The layout screen names no collection and gets no reader list from here.
 */
export const telasDocumentos: readonly DefinicaoDeTela[] = [
  {
    key: 'cartas-apresentacao',
    rotulo: 'Cartas de apresentação',
    secao: 'documentos',
    roles: DP,
    colecoes: ['cartas_apresentacao'],
  },
  { key: 'crachas', rotulo: 'Crachás', secao: 'documentos', roles: DP, colecoes: ['funcionarios'] },
  { key: 'documentos', rotulo: 'Cofre de Documentos', secao: 'documentos', roles: EQUIPE, colecoes: ['documentos'] },
  {
    key: 'modelos-documentos',
    rotulo: 'Modelos de documentos',
    secao: 'documentos',
    roles: DP,
    colecoes: ['modelos_documentos'],
  },
  { key: 'central-layout', rotulo: 'Central de Layout', secao: 'documentos', roles: SO_ADMIN },
]
