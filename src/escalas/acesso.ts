import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '../shell/permissoes/ator'

const cuidaDaOperacao = (quem: Ator) => temPapel(quem, 'Admin', 'Operacional', 'RH')

export const acesso: TabelaDeAcesso<Ator> = {
  postos: { ...leituraDe('postos'), escreve: cuidaDaOperacao, indices: [['clienteId'], ['contratoId']] },
  escalas: { ...leituraDe('escalas'), escreve: cuidaDaOperacao, indices: [['funcionarioId'], ['postoId']] },
}
