import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe } from '../shell/permissoes/ator'
import { leColecaoInteira } from '../shell/permissoes/dados'

export const acesso: TabelaDeAcesso<Ator> = {
  oportunidades: {
    ...leituraDe('oportunidades'),
    escreve: (quem, { antes, depois }) =>
      leColecaoInteira('oportunidades', quem) && atorPode(quem, !antes ? 'inserir' : depois ? 'editar' : 'excluir'),
    indices: [['etapa']],
  },
}
