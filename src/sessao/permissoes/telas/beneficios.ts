import { DP, FOLHA } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasBeneficios: readonly DefinicaoDeTela[] = [
  { key: 'beneficios', label: 'Parâmetros DP', secao: 'rh', roles: FOLHA },
  {
    key: 'beneficios-convencoes',
    label: 'Convenções do benefício',
    secao: 'beneficios',
    roles: DP,
    colecoes: ['instrumentos'],
  },
]
