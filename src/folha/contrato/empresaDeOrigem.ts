import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'

export type FichaComEmpresas = Pick<Funcionario, 'empresaId' | 'empresasAnteriores'>

/** De quem se transferiu depois, a empresa em que estava no mês. */
export const empresaDeOrigem = (
  { empresasAnteriores }: Pick<Funcionario, 'empresasAnteriores'>,
  mes: Mes,
): string | undefined => empresasAnteriores?.find(({ ate }) => mes <= ate)?.empresaId

/** A empresa que responde pela pessoa no mês, tenha ela mudado depois ou não. */
export const empresaNoMes = (ficha: FichaComEmpresas, mes: Mes): string | undefined =>
  empresaDeOrigem(ficha, mes) ?? ficha.empresaId

export function naEmpresaDoMes<F extends FichaComEmpresas>(ficha: F, mes: Mes): F {
  const empresaId = empresaNoMes(ficha, mes)
  return empresaId === ficha.empresaId ? ficha : { ...ficha, empresaId }
}
