import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'

/** De quem se transferiu depois, a empresa em que estava no mês. */
export const empresaDeOrigem = (
  { empresasAnteriores }: Pick<Funcionario, 'empresasAnteriores'>,
  mes: Mes,
): string | undefined => empresasAnteriores?.find(({ ate }) => mes <= ate)?.empresaId
