import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'

export const acesso: TabelaDeAcesso<Ator> = {
  despesas: {
    ...leituraDe('despesas'),
    escreve: () => false,
    indices: [['dataCompetencia'], ['competenciaFolha'], ['origem', 'categoriaId']],
  },
  conciliacoes: { ...leituraDe('conciliacoes'), escreve: () => false, indices: [['estado']] },
  // Quem decide o quê, e até quanto, é conta do servidor.
  aprovacoes: { ...leituraDe('aprovacoes'), escreve: () => false, indices: [['aprovadores[]']] },
}

export const config: RegrasDeConfig = {
  // As alçadas dizem quem aprova a despesa de quem: não as muda quem é aprovado por elas.
  'dp.compras': { le: quem => temPapel(quem, ...EQUIPE, 'Suprimentos'), escreve: quem => temPapel(quem, 'Admin') },
  'dp.fechadoAte': { escreve: () => false },
}
