import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '../shell/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  biometria: {
    ...leituraDe('biometria'),
    escreve: quem => temPapel(quem, 'Admin', 'Operacional', 'RH'),
    indices: [['funcionarioId'], ['ativo']],
  },
  // Cada rosto são milhares de números: uma lista de pessoas só quer saber se ele existe.
  rostos_cadastrados: {
    ...leituraDe('biometria'),
    escreve: () => false,
    copiaDe: { colecao: 'biometria', campos: ['funcionarioId', 'ativo'] },
    indices: [['funcionarioId']],
  },
}
