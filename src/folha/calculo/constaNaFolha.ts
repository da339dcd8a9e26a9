import { contaNoMes, nuncaEntrou } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia, Mes } from '@/data/calendario/dias'

/** Quem a folha do mês paga, ou diz por que não paga. */
export function constaNaFolha({ competencia, hoje }: { competencia: Mes; hoje: Dia }, func: Funcionario): boolean {
  const aindaNaoEntrou = (func.admissao ?? '').slice(0, 7) > competencia
  return !aindaNaoEntrou && !nuncaEntrou(func) && !ehFreelancer(func) && contaNoMes(func, competencia, hoje)
}
