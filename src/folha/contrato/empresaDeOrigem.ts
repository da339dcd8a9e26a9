import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehDiaIso, type Mes, somarDias, ultimoDiaDoMes } from '@/data/calendario/dias'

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

type FichaTransferida = FichaComEmpresas & Pick<Funcionario, 'transferenciaId' | 'esocial'>

/** A empresa para que a pessoa trabalhava no dia: a que se transfere a meio do mês é paga por uma só, e bate o ponto nas duas. */
export function empresaNoDia(ficha: FichaTransferida, dia: Dia): string | undefined {
  const chegada = ficha.esocial?.transferencia?.dtTransf
  const deOrigem = ficha.empresasAnteriores?.find(({ transferenciaId, ate, ultimoDia }) => {
    // As primeiras transferências só guardaram o mês; da última, o dia está no que o governo recebe.
    const daUltima = transferenciaId === ficha.transferenciaId && ehDiaIso(chegada) && somarDias(chegada, -1)
    return dia <= (ultimoDia || daUltima || ultimoDiaDoMes(ate))
  })
  return deOrigem?.empresaId ?? ficha.empresaId
}
