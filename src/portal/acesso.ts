import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, atorPode, leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

export const publica = (quem: Ator) => leColecaoInteira('documentos_publicados', quem) && atorPode(quem, 'editar')

export const acesso: TabelaDeAcesso<Ator> = {
  documentos_publicados: { ...leituraDe('documentos_publicados'), escreve: publica, indices: [['funcionarioId']] },
  respostas_dos_publicados: {
    ...leituraDe('respostas_dos_publicados'),
    escreve: () => false,
    copiaDe: {
      colecao: 'documentos_publicados',
      campos: ['funcionarioId', 'empresaId', 'tipo', 'referencia', 'abertoEm', 'ciencia'],
    },
    indices: [['referencia', 'tipo']],
  },
  portal_respostas_anteriores: {
    ...leituraDe('portal_respostas_anteriores'),
    escreve: publica,
    indices: [['funcionarioId'], ['referencia', 'tipo']],
  },
  // O acesso de cada pessoa ao portal nasce e morre no servidor, junto com a conta dela.
  portal_pessoas: { ...leituraDe('portal_pessoas'), escreve: () => false },
}
