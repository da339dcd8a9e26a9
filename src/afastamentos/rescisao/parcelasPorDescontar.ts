/*
 * Lists, as sentences ready to show, the deduction instalments that fall after the month of
 * leaving. They come from two places, the payroll entries and the recurring deductions on the
 * person's record; both are brought to the same shape with a `faltam` count, and those with
 * nothing left drop out. Months are compared as year-month text, whose alphabetical order is also
 * the order in time.
 */
import { parcelaNoMes } from '@/beneficios/perfis/descontosRecorrentes'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, ehMes, type Mes, mesesEntre, proximaCompetencia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { NATUREZAS_DO_LANCAMENTO } from '@/folha/lancamentos/naturezas'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import type { RegistrosDoAcerto } from './registrosDoAcerto'

interface Saida {
  func: Pick<Funcionario, 'descontosRecorrentes'>
  desligamento: Dia
}

type DescontoDaFicha = NonNullable<Funcionario['descontosRecorrentes']>[number]

/** O que se repete sem fim não é uma dívida. */
function lancadasDepoisDe({ competencia, recorrente, ate }: LancamentoDaPrevia, mes: Mes): number {
  if (!recorrente) return Number(competencia > mes)
  // Sorting picks the later of the two months. For someone leaving in 2026-03, an entry begun in
  // 2026-01 counts from 2026-04, and one that starts in 2026-06 counts from 2026-06.
  return ate ? mesesEntre([competencia, proximaCompetencia(mes)].sort()[1]!, ate).length : 0
}

function daFichaDepoisDe(desconto: DescontoDaFicha, mes: Mes): number {
  const { inicio, parcelas } = desconto
  const porComecar = ehMes(inicio) && inicio > mes
  const numero = parcelaNoMes(desconto, porComecar ? inicio : mes)
  // Of 10 instalments with the 4th in the month of leaving, 6 remain; if the first is yet to come,
  // the full 10 do. Without a total, or outside its months, the answer is 0.
  return numero && parcelas ? parcelas - (porComecar ? 0 : numero) : 0
}

/** O termo leva a parcela do mês da saída; do empréstimo que ia adiante, ou só depois começava, ninguém descontaria o resto. */
export function parcelasPorDescontar(
  { todosOsLancamentos }: Pick<RegistrosDoAcerto, 'todosOsLancamentos'>,
  { func, desligamento }: Saida,
): string[] {
  const mes = desligamento.slice(0, 7)
  const lancadas = todosOsLancamentos
    .filter(({ situacao, natureza }) => situacao === 'ativo' && NATUREZAS_DO_LANCAMENTO[natureza]?.lado === 'desconto')
    .map(lancado => ({ ...lancado, faltam: lancadasDepoisDe(lancado, mes) }))
  const daFicha = registrosDe(func.descontosRecorrentes).map(desconto => ({
    ...desconto,
    faltam: daFichaDepoisDe(desconto, mes),
  }))
  return [...lancadas, ...daFicha].flatMap(({ descricao, valorCentavos, faltam }) =>
    faltam > 0
      ? `${descricao}: ${pluralizar(faltam, 'parcela', 'parcelas')} de ${formatarCentavos(valorCentavos)}`
      : [],
  )
}
