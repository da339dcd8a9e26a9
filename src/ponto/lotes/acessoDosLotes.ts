/*
 * Narrows the reading of batches to the actor's own when that person has limits on escalas, and
 * lets nobody write through this table.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'

/** Um lote mistura gente de várias empresas e postos. */
export const soVeOsSeusLotes = (quem: Ator): boolean => limitesDaPessoa('escalas', quem).length > 0

export const acessoDosLotes: TabelaDeAcesso<Ator> = {
  pontos_lotes: {
    ...leituraDe('pontos_lotes'),
    // An empty list adds no restriction on rows; the index on porUid and em serves the restricted
    // list in date order.
    linhas: quem => (soVeOsSeusLotes(quem) ? [['porUid', '==', quem.uid]] : []),
    escreve: () => false,
    indices: [['em'], ['porUid', 'em'], ['desfeito.parouEm.faltam']],
  },
}
