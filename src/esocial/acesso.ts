import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  esocial_tabelas: { ...leituraDe('esocial_tabelas'), escreve: () => false, indices: [['empresaId']] },
  esocial_eventos: {
    ...leituraDe('esocial_eventos'),
    escreve: () => false,
    indices: [['referencia.funcionarioId'], ['situacao'], ['competencia']],
  },
  esocial_competencias: { ...leituraDe('esocial_competencias'), escreve: () => false, indices: [['competencia']] },
  esocial_config: { ...leituraDe('esocial_config'), escreve: () => false },
}
