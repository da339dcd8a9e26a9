import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPodeMudar, leituraDe, temPapel } from '@/sessao/permissoes/ator'

export const acesso: TabelaDeAcesso<Ator> = {
  contratos: {
    ...leituraDe('contratos'),
    escreve: (quem, mudanca) => temPapel(quem, 'Admin', 'Financeiro') && atorPodeMudar(quem, mudanca),
    indices: [['clienteId']],
  },
  faturas: { ...leituraDe('faturas'), escreve: () => false, indices: [['dataEmissao'], ['dataNotaFiscal']] },
  notas_fiscais: {
    ...leituraDe('notas_fiscais'),
    escreve: () => false,
    indices: [['faturaId'], ['dhEmi'], ['autorizadaEm']],
  },
}
