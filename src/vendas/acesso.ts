import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export const acesso: TabelaDeAcesso<Ator> = {
  oportunidades: {
    ...leituraDe('oportunidades'),
    escreve: (quem, { antes, depois }) =>
      leColecaoInteira('oportunidades', quem) && atorPode(quem, !antes ? 'inserir' : depois ? 'editar' : 'excluir'),
    indices: [['etapa']],
  },
  planilhas_custo: { ...leituraDe('planilhas_custo'), escreve: () => false },
}
