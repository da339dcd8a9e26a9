import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'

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

/** A empresa para que a pessoa trabalhava no dia: a que se transfere a meio do mês é paga por uma só, e bate o ponto nas duas. */
export const empresaNoDia = ({ empresaId, empresasAnteriores }: FichaComEmpresas, dia: Dia): string | undefined =>
  empresasAnteriores?.find(({ ultimoDia }) => dia <= ultimoDia)?.empresaId ?? empresaId
