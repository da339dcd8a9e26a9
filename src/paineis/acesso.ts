import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  auditorias: { ...leituraDe('auditorias'), escreve: () => false, indices: [['clienteId'], ['postoId']] },
  avisos: { ...leituraDe('avisos'), escreve: () => false },
  gestor_cobrancas: {
    ...leituraDe('gestor_cobrancas'),
    escreve: () => false,
    indices: [['destinatarioUid', 'situacao']],
  },
}
