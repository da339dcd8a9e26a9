import { type Dia, ehDiaIso, type Mes, somarDias } from '@/data/calendario/dias'
import type { Funcionario } from '../tipos'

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

/** O dia em que quem se transferiu chegou à empresa de agora. Da matriz à filial, o governo não tem nenhum. */
export function diaDaTransferencia({
  empresasAnteriores = [],
  esocial,
}: Pick<Funcionario, 'empresasAnteriores' | 'esocial'>): Dia | undefined {
  const vindas = empresasAnteriores.map(({ ultimoDia }) => somarDias(ultimoDia, 1))
  return [...vindas, esocial?.transferencia?.dtTransf].filter(ehDiaIso).sort().at(-1)
}
