import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  ativos: { ...leituraDe('ativos'), escreve: () => false, indices: [['posseId']] },
}
