import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe, temPapel } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  prestadores: {
    ...leituraDe('prestadores'),
    escreve: (quem, { antes, depois }) =>
      temPapel(quem, 'Admin', 'Operacional', 'RH') &&
      atorPode(quem, antes === null ? 'inserir' : depois === null ? 'excluir' : 'editar'),
    indices: [['cpf'], ['nome']],
  },
}
