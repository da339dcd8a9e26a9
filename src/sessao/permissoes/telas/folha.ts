/*
 * Declares the pre-payroll and payroll closing screens, both for FOLHA but each with its own
 * collection.
 */
import { FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasFolha: readonly DefinicaoDeTela[] = [
  { key: 'prefolha', rotulo: 'Pré-folha', secao: 'rh', roles: FOLHA, colecoes: ['lancamentos_previa'] },
  { key: 'fechamento-folha', rotulo: 'Fechamento da folha', secao: 'rh', roles: FOLHA, colecoes: ['folhas_fechadas'] },
]
