import type { Dia } from '@/data/calendario/dias'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { compararTexto } from '@/data/texto/basico'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import { semFreelancers } from '../vinculo'

/** As listas leem-se do alto: quem abre os exemplos vê primeiro estas pessoas, que não têm nada por resolver. */
export function primeirosDaLista(pessoas: readonly Funcionario[], hoje: Dia, quantos = 10): Set<string> {
  const ativas = semFreelancers(pessoas).filter(pessoa => estaAtivaEm(pessoa, hoje))
  return new Set(
    ativas
      .sort((a, b) => compararTexto(a.nome, b.nome))
      .slice(0, quantos)
      .map(({ id }) => id),
  )
}

/** Têm a foto e a pasta completa: as que cabem na primeira tela de uma lista, e as que entram na demonstração. */
export const quemSeMostra = (pessoas: readonly Funcionario[], hoje: Dia): ReadonlySet<string> =>
  primeirosDaLista(pessoas, hoje, 20).add(QUEM_ENTRA.supervisor.funcionarioId).add(QUEM_ENTRA.portal.funcionarioId)
