import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export const acesso: TabelaDeAcesso<Ator> = {
  '/convencoes': {
    le: quem => quem.isSuperAdmin || leColecaoInteira('convencoes', quem),
    escreve: cuidaDaPlataforma,
  },
  instrumentos: {
    ...leituraDe('instrumentos'),
    escreve: quem => temPapel(quem, ...FOLHA) && atorPode(quem, 'editar'),
  },
}
