import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { Lotacao } from '@/escalas/tipos'
import type { PessoaDaOrdem } from './ordemDeServico'

/** Quem está lotado no posto e no quadro naquele dia. */
export function equipeDoPosto(
  postoId: string,
  lotacoes: readonly Lotacao[],
  pessoas: readonly Funcionario[],
  dia: Dia,
): PessoaDaOrdem[] {
  if (!postoId) return []
  const lotadas = lotacoes.filter(lotacao => lotacao.postoId === postoId && lotacao.status === 'Ativo')
  const fichas = mapaPorId(pessoas)
  return [...new Set(lotadas.map(({ funcionarioId }) => funcionarioId))]
    .flatMap(id => {
      const ficha = id && fichas.get(id)
      return ficha && estaAtivaEm(ficha, dia) ? { id, nome: ficha.nome, funcao: ficha.cargo?.trim() ?? '' } : []
    })
    .sort((a, b) => compararTexto(a.nome, b.nome))
}
