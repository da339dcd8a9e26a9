import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  gestor_cobrancas: {
    ...leituraDe('gestor_cobrancas'),
    escreve: () => false,
    indices: [['destinatarioUid', 'situacao']],
  },
}
