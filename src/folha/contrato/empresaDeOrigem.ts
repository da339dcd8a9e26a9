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

/** As empresas de onde a pessoa se transferiu, na ordem, cada uma com o último dia trabalhado nela. */
export function empresasDeOrigem({ empresasAnteriores = [], transferenciaId, esocial }: FichaTransferida) {
  const chegada = esocial?.transferencia?.dtTransf
  return empresasAnteriores.map(anterior => {
    // As primeiras transferências só guardaram o mês; da última, o dia está no que o governo recebe.
    const daUltima = anterior.transferenciaId === transferenciaId && ehDiaIso(chegada) && somarDias(chegada, -1)
    return { ...anterior, ultimoDia: anterior.ultimoDia || daUltima || ultimoDiaDoMes(anterior.ate) }
  })
}

/** A empresa para que a pessoa trabalhava no dia: a que se transfere a meio do mês é paga por uma só, e bate o ponto nas duas. */
export const empresaNoDia = (ficha: FichaTransferida, dia: Dia): string | undefined =>
  empresasDeOrigem(ficha).find(({ ultimoDia }) => dia <= ultimoDia)?.empresaId ?? ficha.empresaId
