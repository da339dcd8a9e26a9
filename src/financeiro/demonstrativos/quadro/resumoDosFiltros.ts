/*
 * Describes the filters in force as short lines of text, one per filter that matters under the
 * chosen regime. Account and cash mode appear only for cash, forecast invoices only for accrual.
 */
import type { ContaFinanceira } from '../../contas/tipos'
import type { NomeNoEixo } from '../motor/colunas'
import type { RecorteDoDemonstrativo } from '../motor/tipos'
import { COMPARACOES, ESCOPOS, MODOS, PASSOS, REGIMES } from './filtros'

export function resumoDosFiltros(
  { de, ate, regime, eixo, passo, comparar, escopo, escopoId, conta, modo, previstas }: RecorteDoDemonstrativo,
  { textoDaEmpresa, nomeDe }: { textoDaEmpresa: string; nomeDe: NomeNoEixo },
  contas: readonly ContaFinanceira[],
): string[] {
  const peloCaixa = regime === 'caixa'
  // Conditions that fail leave false or an empty text in the array, and the final `flatMap` turns
  // those into nothing. An account no longer found in `contas` is shown by its id, and a scope
  // without a name by a dash.
  return [
    `Período: ${de} a ${ate}`,
    `Regime de ${REGIMES[regime]}`,
    textoDaEmpresa,
    escopo === 'todos' || escopo === 'estrutura'
      ? ESCOPOS[escopo]
      : `${ESCOPOS[escopo]}: ${nomeDe(escopo, escopoId) ?? '—'}`,
    eixo === 'tempo'
      ? `Colunas por ${PASSOS[passo]}${comparar && ` · comparando com ${COMPARACOES[comparar]}`}`
      : `Colunas por ${eixo}`,
    peloCaixa && conta && `Conta: ${contas.find(({ id }) => id === conta)?.apelido ?? conta}`,
    peloCaixa && modo !== 'realizado' && `Caixa: ${MODOS[modo]}`,
    !peloCaixa && previstas && 'Inclui faturas previstas (DRE projetada)',
  ].flatMap(texto => texto || [])
}
