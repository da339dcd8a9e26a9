import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'

/**
 * O saldo acaba com o contrato: o que se devia paga-se na rescisão, e o que sobrou no cartão fica com a pessoa. Quem é
 * readmitido recomeça do zero.
 */
export const noMesmoContrato = (ficha: Funcionario | undefined, mes: Mes, outro: Mes): boolean =>
  !ficha?.contratosAnteriores?.length || noContratoDoMes(ficha, mes).admissao === noContratoDoMes(ficha, outro).admissao

/** De onde a pessoa se transferiu no contrato que tem em `mes`: o saldo de uma só das empresas não diz o que se lhe deve. */
export const empresasDeAntes = (ficha: Funcionario | undefined, mes: Mes): string[] =>
  (ficha?.empresasAnteriores ?? []).flatMap(({ transferenciaId, empresaId, ultimoDia }) =>
    transferenciaId && noMesmoContrato(ficha, mes, ultimoDia.slice(0, 7)) ? empresaId : [],
  )

/** Só os registros dos meses do contrato que a pessoa tinha em `mes`. */
export const doMesmoContrato = <R extends { competencia: Mes }>(
  registros: readonly R[],
  ficha: Funcionario | undefined,
  mes: Mes,
): R[] => registros.filter(({ competencia }) => noMesmoContrato(ficha, mes, competencia))

/** Diz de cada pessoa se o contrato que ela tem em `mes` já era o do outro mês. */
export function contratosNoMes(funcionarios: readonly Funcionario[], mes: Mes) {
  const readmitidos = mapaPorId(funcionarios.filter(({ contratosAnteriores }) => contratosAnteriores?.length))
  return (funcionarioId: string, outro: Mes): boolean => noMesmoContrato(readmitidos.get(funcionarioId), mes, outro)
}

export type ContratosNoMes = ReturnType<typeof contratosNoMes>
