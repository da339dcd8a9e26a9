import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  conciliacoes: { ...leituraDe('conciliacoes'), escreve: () => false, indices: [['estado']] },
  // Quem decide o quê, e até quanto, é conta do servidor.
  aprovacoes: { ...leituraDe('aprovacoes'), escreve: () => false, indices: [['aprovadores[]']] },
}
