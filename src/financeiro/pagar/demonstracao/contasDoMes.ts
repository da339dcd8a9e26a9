/*
 * Generates the expenses that come back month after month: fixed accounts, purchases, bank fees
 * and taxes on what was invoiced. Fixed accounts run up to the last month received, while the
 * other three stop one month earlier. Values and days are drawn from generators seeded with text,
 * and taxes follow the invoices of the same month and company. The expenses are created pending,
 * and emDia then approves them and pays those past due.
 */
import { SERVICOS, VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { type FornecedorDeExemplo, fornecedorDeExemplo } from '@/cadastro/demonstracao/fornecedores'
import { type Dia, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoMes } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import type { Acervo } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada } from '@/data/empresa/faturas'
import type { Despesa } from '@/data/lancamentos/despesa'
import type { Fatura } from '@/faturamento/tipos'
import { centroDeExemplo } from '../../plano/demonstracao'
import { CONTA_FIXA_DE_HOJE } from '../../recorrentes/demonstracao'
import { despesaDaContaFixa, idDaContaFixaNoMes, mesesDaContaFixa } from '../../recorrentes/mesesDaContaFixa'
import type { ContaFixa } from '../../recorrentes/tipos'
import { emDia, lancada } from './historia'

type Centro = Parameters<typeof centroDeExemplo>[0]

/** Os postos recebem do almoxarifado: o que se compra para eles entra pela operação. */
const COMPRAS: [de: FornecedorDeExemplo, descricao: string, empresaId: string, reais: number, centro: Centro][] = [
  ['combustivel', 'Combustível da supervisão', VIGILANCIA, 9_500, 'frota'],
  ['oficina', 'Manutenção das viaturas', VIGILANCIA, 1_300, 'frota'],
  ['uniformes', 'Reposição de uniformes', VIGILANCIA, 9_000, 'operacional'],
  ['epi', 'Equipamentos de proteção', SERVICOS, 4_500, 'operacional'],
  ['limpeza', 'Material de limpeza', SERVICOS, 18_000, 'operacional'],
  ['clinica', 'Exames ocupacionais', SERVICOS, 2_100, 'pessoas'],
  ['papelaria', 'Material de escritório', SERVICOS, 480, 'administrativo'],
]

/** O que sobra para a empresa recolher, depois do que os clientes retêm. */
const TRIBUTOS_SOBRE_O_FATURADO = 0.055

function recorrentes(meses: readonly Mes[], acervo: Acervo): Despesa[] {
  // One generator serves the whole run, so the draws depend on the order of the accounts and their
  // months.
  const sorteio = criarSorteio('recorrentes')
  const contas = acervo<ContaFixa>('contas_fixas').filter(({ id }) => id !== CONTA_FIXA_DE_HOJE)
  // Only accounts with an estimated value vary, by up to 400.00 either way; the others keep the
  // value from despesaDaContaFixa. meses must not be empty, as its two ends set the range.
  return contas.flatMap(conta =>
    mesesDaContaFixa(conta, meses[0]!, meses.at(-1)!).map(mes =>
      lancada(idDaContaFixaNoMes(conta.id, mes), {
        ...despesaDaContaFixa(conta, mes, {}, 'rotina'),
        ...(conta.valorEstimado && { valorCentavos: conta.valorCentavos + sorteio.inteiro(-400_00, 400_00) }),
      }),
    ),
  )
}

function compras(mes: Mes, faturas: readonly Fatura[]): Despesa[] {
  // Seeded by month, so a different number of months does not disturb the draws of the others.
  // Within a month, the order of the draws matters.
  const sorteio = criarSorteio(`compras-${mes}`)
  // The id joins supplier and month, so a supplier may appear only once in COMPRAS. The value
  // stays within 10% of the reference: 9,500 reais gives 855,000 to 1,045,000 centavos. Days drawn
  // from 10 to 28 need no zero padding and exist in every month.
  return COMPRAS.map(([de, descricao, empresaId, reais, centro]) =>
    lancada(`nota-${de}-${mes}`, {
      ...fornecedorDeExemplo(de),
      descricao,
      empresaId,
      referencia: String(sorteio.inteiro(1000, 99_999)),
      centroCustoId: centroDeExemplo(centro),
      valorCentavos: sorteio.inteiro(reais * 90, reais * 110),
      dataCompetencia: `${mes}-${sorteio.inteiro(10, 28)}`,
      dataVencimento: diaNoMes(proximaCompetencia(mes), sorteio.inteiro(5, 25)),
    }),
  ).concat(
    [VIGILANCIA, SERVICOS].flatMap(empresaId => {
      // Sums only this company's invoices; each company pays taxes on its own.
      const faturado = faturas.reduce((soma, um) => soma + (um.empresaId === empresaId ? um.valorCentavos : 0), 0)
      const comum = { empresaId, dataCompetencia: `${mes}-01` }
      const tarifas = lancada(`tarifas-${empresaId}-${mes}`, {
        ...comum,
        descricao: `Tarifas do banco (${mesBr(mes)})`,
        categoriaId: 'des-bancarias',
        centroCustoId: centroDeExemplo('financeiro'),
        valorCentavos: sorteio.inteiro(180_00, 320_00),
        dataVencimento: diaNoMes(mes, 25),
      })
      // Invoices of 200,000.00 give 11,000.00 in taxes, due in the following month, whereas the
      // bank fees are due in the month itself.
      const tributos = lancada(`tributos-${empresaId}-${mes}`, {
        ...comum,
        descricao: `Tributos sobre o faturamento (${mesBr(mes)})`,
        categoriaId: 'des-tributos',
        centroCustoId: centroDeExemplo('financeiro'),
        valorCentavos: Math.round(faturado * TRIBUTOS_SOBRE_O_FATURADO),
        dataVencimento: diaNoMes(proximaCompetencia(mes), 25),
      })
      // A company that invoiced nothing gets the bank fees alone, rather than a tax expense of
      // zero.
      return faturado ? [tarifas, tributos] : tarifas
    }),
  )
}

/** As que se repetem, até o mês de hoje; as compras e os tributos, até o mês passado. */
export function contasDeTodoMes(meses: readonly Mes[], acervo: Acervo, hoje: Dia): Despesa[] {
  // Cancelled invoices are removed before grouping, so they do not enter the base for the taxes.
  const faturadas = agruparPor(
    acervo<Fatura>('faturas').filter(fatura => !faturaCancelada(fatura)),
    ({ competencia }) => competencia,
  )
  // Drops the current month, whose invoices and purchases are not treated as complete. A month
  // without invoices still has its purchases.
  const dosMeses = meses.slice(0, -1).flatMap(mes => compras(mes, faturadas.get(mes) ?? []))
  return [...recorrentes(meses, acervo), ...dosMeses].map(conta => emDia(conta, hoje))
}
