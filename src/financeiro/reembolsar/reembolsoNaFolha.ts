import { mesAnterior, proximaCompetencia } from '@/data/calendario/dias'
import { competenciaDaDespesa, type LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { nomeAparece } from '../conciliacao/linhas/memo'

const MESES_ATE_A_FOLHA = 2

/** O que se repete todo mês não é de um gasto. */
export const reembolsaUmGasto = ({ natureza, situacao, recorrente }: LancamentoDaPrevia): boolean =>
  natureza === 'reembolso' && situacao === 'ativo' && !recorrente

/**
 * O táxi que a pessoa pediu no aplicativo, ou cujo recibo deixou no financeiro, e que o RH lançou também na folha. A conta de acesso pode
 * ter só o primeiro nome.
 */
export function pareceOMesmoReembolso(conta: LancamentoDaDespesa, lancado: LancamentoDaPrevia): boolean {
  const { competencia, funcionarioNome, valorCentavos } = lancado
  const { fornecedorNome = '' } = conta
  const mes = competenciaDaDespesa(conta)?.slice(0, 7) ?? ''
  return (
    reembolsaUmGasto(lancado) &&
    conta.valorCentavos === valorCentavos &&
    mes >= mesAnterior(competencia, MESES_ATE_A_FOLHA) &&
    mes <= proximaCompetencia(competencia) &&
    (nomeAparece(fornecedorNome, funcionarioNome) || nomeAparece(funcionarioNome, fornecedorNome))
  )
}
