/*
 * Turns what a closed full 13º left owing into payroll deductions. `saldosDoDecimoADescontar`
 * picks the closings that reach the month and extracts the balances; `lancamentosDoSaldoDoDecimo`
 * gives each one a stable id, drops those already charged elsewhere and groups the rest by person.
 */
import { ehDiaIso, ehMes, type Mes } from '@/data/calendario/dias'
import { compararTexto } from '@/data/texto/basico'
import type { FolhaFechada } from '@/folha/folhaFechada'
import type { LancamentoDaConta } from '@/folha/lancamentos/tipos'
import { type DecimoFechado, saldoADescontarDoDecimo } from './decimoFechado'

export interface SaldoDoDecimo {
  funcionarioId: string
  nome: string
  ano: number
  empresaId: string
  centavos: number
}

/**
 * A 2024 closing paid on 2024-12-18 reaches the months 2024-12 to 2025-12. Months compare as text
 * because they are written year first.
 */
const alcanca = ({ parcela, situacao, pagamentoEm, ano }: DecimoFechado, competencia: Mes): boolean =>
  parcela === 'anual' &&
  situacao === 'fechada' &&
  ehDiaIso(pagamentoEm) &&
  competencia >= pagamentoEm.slice(0, 7) &&
  competencia <= `${ano + 1}-12`

/** Os saldos que a competência pode cobrar: do mês do pagamento a dezembro do ano seguinte. */
export function saldosDoDecimoADescontar(
  fechamentos: readonly DecimoFechado[],
  competencia: Mes,
  daEmpresa?: string | null,
): SaldoDoDecimo[] {
  if (!ehMes(competencia)) return []
  return fechamentos
    .filter(fechamento => alcanca(fechamento, competencia) && (!daEmpresa || fechamento.empresaId === daEmpresa))
    .flatMap(({ ano, empresaId, linhas }) =>
      linhas.flatMap(linha => {
        const [{ funcionarioId, nome }, centavos] = [linha, saldoADescontarDoDecimo(linha)]
        return funcionarioId && centavos ? { funcionarioId, nome, ano, empresaId, centavos } : []
      }),
    )
    .sort((a, b) => compararTexto(a.nome, b.nome))
}

/**
 * `saldoDoContrato` reads the year back as the second piece between hyphens, so the prefix must
 * stay free of them. Hyphens in the company id do no harm.
 */
const idDoLancamentoDoSaldoDoDecimo = ({ ano, empresaId }: SaldoDoDecimo): string => `saldo13-${ano}-${empresaId}`

/** Falso para o 13º de um ano em que ainda não valia este contrato: saiu do acerto do anterior. */
export const saldoDoContrato = ({ id }: Pick<LancamentoDaConta, 'id'>, admissao = ''): boolean =>
  id.split('-')[1]! >= admissao.slice(0, 4)

/** O desconto de cada saldo, menos os que a folha fechada de outro mês já cobrou. */
export function lancamentosDoSaldoDoDecimo(
  fechamentos: readonly DecimoFechado[],
  folhas: readonly Pick<FolhaFechada, 'competencia' | 'reabertaEm' | 'linhas'>[],
  competencia: Mes,
  empresaId?: string | null,
): Map<string, LancamentoDaConta[]> {
  // The month being computed is skipped, otherwise its own closed payroll would make its deduction
  // vanish when recalculated. Reopened payrolls do not count as having charged. The key includes
  // the person because the id carries just year and company.
  const cobrados = new Set(
    folhas
      .filter(folha => !folha.reabertaEm && folha.competencia !== competencia)
      .flatMap(({ linhas }) => linhas)
      .flatMap(({ funcionarioId, r }) => r.lancamentos?.map(({ id }) => `${funcionarioId} ${id}`) ?? []),
  )
  const porPessoa = new Map<string, LancamentoDaConta[]>()
  for (const saldo of saldosDoDecimoADescontar(fechamentos, competencia, empresaId)) {
    const [{ funcionarioId, ano, centavos: valorCentavos }, id] = [saldo, idDoLancamentoDoSaldoDoDecimo(saldo)]
    if (cobrados.has(`${funcionarioId} ${id}`)) continue
    porPessoa.set(funcionarioId, [
      ...(porPessoa.get(funcionarioId) ?? []),
      { id, natureza: 'descontoSaldoDoDecimo', valorCentavos, descricao: `13º de ${ano}`, referencia: null },
    ])
  }
  return porPessoa
}
