/*
 * Declares two benefit screens; the one keyed 'beneficios' sits under 'rh', not in the section of
 * that name.
 */
import { DP, FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasBeneficios: readonly DefinicaoDeTela[] = [
  { key: 'beneficios', rotulo: 'Parâmetros DP', secao: 'rh', roles: FOLHA },
  {
    key: 'beneficios-convencoes',
    rotulo: 'Convenções do benefício',
    secao: 'beneficios',
    roles: DP,
    colecoes: ['instrumentos'],
  },
]
