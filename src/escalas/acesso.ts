import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPodeMudar, leituraDe, temPapel } from '@/sessao/permissoes/ator'

const cuidaDaOperacao = (quem: Ator, mudanca: MudancaDeDocumento) =>
  temPapel(quem, 'Admin', 'Operacional', 'RH') && atorPodeMudar(quem, mudanca)

export const acesso: TabelaDeAcesso<Ator> = {
  postos: { ...leituraDe('postos'), escreve: cuidaDaOperacao, indices: [['clienteId'], ['contratoId']] },
  escalas: { ...leituraDe('escalas'), escreve: cuidaDaOperacao, indices: [['funcionarioId'], ['postoId']] },
}
