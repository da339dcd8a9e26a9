import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import type { Ator } from '../shell/permissoes/ator'
import { leColecaoInteira } from '../shell/permissoes/dados'

export const acesso: TabelaDeAcesso<Ator> = {
  '/convencoes': {
    le: quem => quem.isSuperAdmin || leColecaoInteira('convencoes', quem),
    escreve: quem => quem.isSuperAdmin,
  },
}
