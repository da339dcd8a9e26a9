import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

const soOServidor = () => false

export const acesso: TabelaDeAcesso<Ator> = {
  cartas_apresentacao: {
    ...leituraDe('cartas_apresentacao'),
    escreve: soOServidor,
    // O número continua no livro, com o dia e quem emitiu.
    esvazia: ['funcionarioId', 'pessoa', 'observacao', 'motivoOutro', 'motivoCancelamento'],
    indices: [['data'], ['funcionarioId']],
  },
  cartas_apresentacao_numeracao: { ...leituraDe('cartas_apresentacao_numeracao'), escreve: soOServidor },
}
