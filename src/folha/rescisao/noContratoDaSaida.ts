import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'

/** De quem foi readmitido, a ficha no contrato que acabou nesse dia, com a matrícula, a empresa e o acerto de então. */
export function noContratoDaSaida(ficha: Funcionario, saida: Dia): Funcionario {
  const mes = saida.slice(0, 7)
  const contrato = noContratoDoMes(ficha, mes)
  if (contrato.admissao === ficha.admissao) return ficha
  const { feriasEmAbertoDesde, diasDeFeriasEmAberto } =
    ficha.contratosAnteriores?.find(({ admissao }) => admissao === contrato.admissao) ?? {}
  return {
    ...contrato,
    feriasEmAbertoDesde,
    diasDeFeriasEmAberto,
    esocial: { ...contrato.esocial, transferencia: undefined },
    empresasAnteriores: ficha.empresasAnteriores?.filter(({ ultimoDia }) => ultimoDia < saida),
    contratosAnteriores: ficha.contratosAnteriores?.filter(({ admissao }) => admissao < contrato.admissao!),
  }
}

/** O começo do contrato que veio depois da saída: o que é dele não entra no acerto do que acabou. */
export const contratoSeguinte = (
  { admissao, contratosAnteriores = [] }: Pick<Funcionario, 'admissao' | 'contratosAnteriores'>,
  saida: Dia,
): Dia | undefined =>
  [...contratosAnteriores.map(contrato => contrato.admissao), admissao ?? ''].filter(comeco => comeco > saida).sort()[0]
