import { type Acao, despachante, pedidoDeAcao } from '@nuvem/servidor/funcoes/acao'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { temPapel } from '@/sessao/permissoes/ator'
import { QUEM_TRABALHA } from '@/sessao/permissoes/conjuntos'

/** Toda mudança de uma missão, da central e da guarnição: nenhuma tela a grava. */
export default funcao({
  entrada: pedidoDeAcao,
  quem: ator => temPapel(ator, ...QUEM_TRABALHA),
  executar: despachante({
    arquivos: import.meta.glob<{ default: Acao }>('/src/rondas/*/servidor/*.acao.ts'),
    desconhecida: acao => `A escolta não conhece a ação "${acao}".`,
  }),
})
