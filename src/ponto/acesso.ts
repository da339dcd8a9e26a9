import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, leituraDe, temPapel } from '../shell/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  biometria: {
    ...leituraDe('biometria'),
    escreve: quem => temPapel(quem, 'Admin', 'Operacional', 'RH'),
    indices: [['funcionarioId'], ['ativo']],
  },
}
