import { FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasFolha: readonly DefinicaoDeTela[] = [
  { key: 'prefolha', label: 'Pré-folha', secao: 'rh', roles: FOLHA, colecoes: ['lancamentos_previa'] },
  { key: 'fechamento-folha', label: 'Fechamento da folha', secao: 'rh', roles: FOLHA, colecoes: ['folhas_fechadas'] },
]
