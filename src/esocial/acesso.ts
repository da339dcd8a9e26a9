import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  esocial_eventos: {
    ...leituraDe('esocial_eventos'),
    escreve: () => false,
    indices: [['referencia.funcionarioId'], ['situacao']],
  },
}
