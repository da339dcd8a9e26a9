import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

const publica = (quem: Ator) => leColecaoInteira('documentos_publicados', quem) && atorPode(quem, 'editar')

export const acesso: TabelaDeAcesso<Ator> = {
  documentos_publicados: { ...leituraDe('documentos_publicados'), escreve: publica, indices: [['funcionarioId']] },
  portal_respostas_anteriores: {
    ...leituraDe('portal_respostas_anteriores'),
    escreve: publica,
    indices: [['funcionarioId']],
  },
  // O acesso de cada pessoa ao portal nasce e morre no servidor, junto com a conta dela.
  portal_pessoas: { ...leituraDe('portal_pessoas'), escreve: () => false },
}
