/*
 * Turns the month's book, or the lines of a closed payroll, into titled tables ready to display.
 * The functions read nothing from the database and change none of their inputs; the caller loads
 * the data and decides whether people may be shown. Payroll money is handled with more reserve
 * than the rest: among the expenses it appears as sums by category, and in the payroll itself the
 * people come out only on request.
 */
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { empresaDaFatura } from '@/data/empresa/faturas'
import { competenciaDaDespesa, type Despesa } from '@/data/lancamentos/despesa'
import { compararTexto } from '@/data/texto/basico'
import { resumoDoDinheiroDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { competenciaDaFatura } from '@/faturamento/fatura/faturaNoTempo'
import { categoriaDaLinha, mesDaData } from '@/financeiro/plano/classificacao'
import { SEM_CATEGORIA } from '@/financeiro/plano/planoDeContas'
import { abrirRateios } from '@/financeiro/rateio'
import type { ResultadoDaFolha } from '@/folha/calculo/tipos'
import type { LinhaDaFolhaFechada } from '@/folha/folhaFechada'
import { ehContaDaFolha } from '../exportar/fatosContabeis'
import type { LivroDoMes } from '../exportar/livroDoMes'

/** Os campos são os títulos das colunas, e todo número é uma quantia em centavos. */
export interface TabelaDaConsulta {
  titulo: string
  linhas: Record<string, string | number>[]
}

/**
 * The notice accompanies the tables and may also stand alone, as when a payroll is not closed and
 * there are no tables.
 */
export interface Consulta {
  tabelas: TabelaDaConsulta[]
  aviso?: string
}

/**
 * An invoice enters when it has no exclusion, its company as found through the contracts is the
 * one asked for, and its month of competence matches. A client that is not in the map leaves the
 * cell empty instead of dropping the invoice.
 */
export function consultaDasFaturas({ faturas, contratos, clientes, empresaId, competencia }: LivroDoMes): Consulta {
  const linhas = faturas
    .filter(
      uma => !uma.exclusao && empresaDaFatura(uma, contratos) === empresaId && competenciaDaFatura(uma) === competencia,
    )
    .sort((a, b) => compararTexto(a.numero, b.numero))
    .map(fatura => {
      // Discounts and credits share one column, added together: 1000 and 500 cents show as 1500.
      const { brutoCentavos, retidoCentavos, descontoCentavos, creditoCentavos, liquidoCentavos } =
        resumoDoDinheiroDaFatura(fatura)
      return {
        Cliente: clientes.get(fatura.clienteId)?.nome ?? '',
        Número: fatura.numeroNotaFiscal || fatura.numero || '',
        Emissão: diaBr(fatura.dataEmissao),
        Situação: fatura.status,
        Bruto: brutoCentavos,
        Retido: retidoCentavos,
        'Descontos e créditos': descontoCentavos + creditoCentavos,
        Líquido: liquidoCentavos,
      }
    })
  return { tabelas: [{ titulo: 'Faturas', linhas }] }
}

/**
 * Splits the month's expenses in two. Ordinary bills are listed one by one, while payroll bills
 * leave out description, supplier and due date and keep just the category and its sum, so this
 * consultation does not become a way round the salary release.
 */
export function consultaDasDespesas({ despesas, categorias, empresaId, competencia }: LivroDoMes): Consulta {
  // Company, status and month are tested on the whole expense, before abrirRateios runs, so the
  // parts of one bill enter or stay out together.
  const doMes = despesas
    .filter(uma => uma.empresaId === empresaId && uma.status !== 'Cancelada')
    .filter(uma => mesDaData(competenciaDaDespesa(uma)) === competencia)
    .sort((a, b) => compararTexto(a.dataVencimento, b.dataVencimento))
  const partesDas = (contas: Despesa[]) => abrirRateios(contas).despesas
  // Read from the lines that abrirRateios returns, so parts of one bill can fall in different
  // categories. A category missing from the map becomes SEM_CATEGORIA.
  const categoriaDe = (linha: Despesa) => (categorias.get(categoriaDaLinha(linha)) ?? SEM_CATEGORIA).nome
  const contas = partesDas(doMes.filter(uma => !ehContaDaFolha(uma))).map(uma => ({
    Descrição: uma.descricao ?? '',
    Fornecedor: uma.fornecedorNome ?? '',
    Categoria: categoriaDe(uma),
    Vencimento: diaBr(uma.dataVencimento),
    Situação: uma.status,
    Valor: uma.valorCentavos,
  }))
  // Two payroll lines of 150000 and 50000 cents in the same category become a single row of
  // 200000.
  const daFolha = [...agruparPor(partesDas(doMes.filter(ehContaDaFolha)), categoriaDe)].map(([Categoria, linhas]) => ({
    Categoria,
    Valor: linhas.reduce((soma, { valorCentavos }) => soma + valorCentavos, 0),
  }))
  // With no payroll bill in the month the second table is left out, not shown empty.
  const emTotais = daFolha.length ? [{ titulo: 'Folha e rescisões, em totais', linhas: daFolha }] : []
  return { tabelas: [{ titulo: 'Contas a pagar', linhas: contas }, ...emTotais] }
}

/**
 * Column title to result field, for the table by person. The satisfies clause checks that the
 * fields exist while keeping their literal names, which lets the sums index the result as numbers.
 */
const DE_CADA_PESSOA = {
  Proventos: 'proventos',
  INSS: 'inss',
  IRRF: 'irrf',
  Descontos: 'descontos',
  Líquido: 'liquido',
  FGTS: 'fgts',
} as const satisfies Record<string, keyof ResultadoDaFolha>

/**
 * What is added here appears in the totals alone. A field moved to DE_CADA_PESSOA would also be
 * shown for each person.
 */
const SOMADOS = {
  ...DE_CADA_PESSOA,
  'Salário-família': 'salarioFamilia',
  'INSS da empresa': 'inssPatronal',
  Provisões: 'provisoes',
  'Custo total': 'custoTotal',
} as const

/**
 * The totals are built in both cases; comAsPessoas decides whether the names and amounts of the
 * people are added. The permission is not checked here: the caller must have settled it.
 */
export function consultaDaFolha(linhas: readonly LinhaDaFolhaFechada[], comAsPessoas: boolean): Consulta {
  const totais = {
    titulo: `Totais da folha (${linhas.length} ${linhas.length === 1 ? 'pessoa' : 'pessoas'})`,
    linhas: Object.entries(SOMADOS).map(([Total, campo]) => ({
      Total,
      Valor: linhas.reduce((soma, { r }) => soma + r[campo], 0),
    })),
  }
  // Returns before the table by person is built, so the answer carries no name at all, rather than
  // relying on the screen to hide it.
  if (!comAsPessoas)
    return { tabelas: [totais], aviso: 'Só os totais: o valor de cada pessoa aparece quando o administrador libera.' }
  // toSorted copies, because the list received is readonly and belongs to the caller.
  const pessoas = linhas
    .toSorted((a, b) => compararTexto(a.funcionarioNome, b.funcionarioNome))
    .map(({ funcionarioNome, r }) => ({
      Pessoa: funcionarioNome,
      ...Object.fromEntries(Object.entries(DE_CADA_PESSOA).map(([titulo, campo]) => [titulo, r[campo]])),
    }))
  // The notice states that the consultation was recorded, so a caller passing true must have
  // written that record first, as consultarFolha does.
  return {
    tabelas: [totais, { titulo: 'Folha por pessoa', linhas: pessoas }],
    aviso: 'Os salários estão liberados para você. Esta consulta ficou registrada no histórico do cliente.',
  }
}
