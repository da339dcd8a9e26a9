/*
 * Turns the month's income statement and cash flow into the rows of the summary table. montarDre
 * and montarDfc do the sums from the same input, and the code here only arranges them into two
 * blocks with fixed labels. The accountant's side maps rows by those labels, so renaming one
 * breaks that mapping.
 */
import type { Mes } from '@/data/calendario/dias'
import { centavosParaCsv } from '@/data/csv/csv'
import { percentualEmTexto } from '@/data/texto/numeros'
import { montarDfc } from '../../demonstrativos/resumos/montarDfc'
import { type EntradaDaDre, montarDre } from '../../demonstrativos/resumos/montarDre'
import type { TotalDaCategoria } from '../../demonstrativos/resumos/porCategoria'
import type { LinhaDoPacote } from './linhasDosTitulos'

/**
 * Amounts stay in cents until `bloco` writes them out as CSV text.
 */
type Item = [linha: string, centavos: number, observacao?: string]

/**
 * The capitalised names become the keys of each row. A missing note turns into '', so the rows of
 * both blocks have the same four fields.
 */
const bloco = (Bloco: string, itens: Item[]): LinhaDoPacote[] =>
  itens.map(([Linha, centavos, Observacao = '']) => ({ Bloco, Linha, Valor: centavosParaCsv(centavos), Observacao }))

/**
 * Gives one row per category, with the number of entries behind the amount as its note.
 */
const porCategoria = (tipo: string, totais: readonly TotalDaCategoria[]) =>
  totais.map((um): Item => [`${tipo} — ${um.nome}`, um.valorCentavos, `${um.lancamentos} lancamento(s)`])

/** O caixa não olha a empresa: os títulos já vêm recortados. */
export function resumoDoMesParaOContador({
  competencia,
  ...entrada
}: Omit<EntradaDaDre, 'de' | 'ate'> & { competencia: Mes }) {
  // The same month at both ends makes the range a single month.
  const dre = montarDre({ ...entrada, de: competencia, ate: competencia })
  // The financial totals already include these discounts. They are taken out of the interest rows
  // and shown on their own, so nothing counts twice: 1.000 of financial income with 300 of
  // discounts gives rows of 700 and 300.
  const { descontosObtidosCentavos: obtidos, descontosConcedidosCentavos: concedidos } = dre
  const dfc = montarDfc({ ...entrada, meses: [competencia] })
  const linhas = [
    ...bloco('DRE (competencia)', [
      [
        'Receita bruta de servicos',
        dre.receitaBrutaCentavos,
        'Bruto das notas da competencia, ja abatidas as notas de credito do mes.',
      ],
      [
        'Retido na fonte (informativo)',
        dre.retidoNaFonteCentavos,
        'NAO reduz a receita: e adiantamento de tributo, credito a compensar.',
      ],
      ...porCategoria('Custo', dre.custosPorCategoria),
      ...porCategoria('Despesa', dre.despesasPorCategoria),
      ['Receitas financeiras (juros e multa recebidos)', dre.receitasFinanceirasCentavos - obtidos],
      ['Despesas financeiras (juros e multa pagos)', dre.despesasFinanceirasCentavos - concedidos],
      // O escritório já mapeou as outras linhas pelo nome: estas só aparecem quando há o que dizer.
      ...(obtidos ? [['Descontos obtidos de fornecedores', obtidos] satisfies Item] : []),
      ...(concedidos ? [['Descontos concedidos a clientes', concedidos] satisfies Item] : []),
      ['RESULTADO DO PERIODO', dre.resultadoCentavos, `Margem de ${percentualEmTexto(dre.margemPct)}`],
    ]),
    ...bloco('Caixa (DFC)', [
      ['Recebido de clientes', dfc.totais.recebidoCentavos, 'So o que o banco viu no mes.'],
      ['Pagamentos operacionais', dfc.totais.pagoOperacionalCentavos],
      ['GERACAO OPERACIONAL', dfc.totais.geracaoOperacionalCentavos],
      ['Investimentos', dfc.totais.investimentoCentavos, 'Fora da DRE: vira depreciacao, nao despesa do mes.'],
      ['Financiamentos (saidas)', dfc.totais.financiamentoCentavos],
      ['VARIACAO DE CAIXA', dfc.totais.variacaoCentavos],
    ]),
  ]
  // The two statements go back with the rows, so a caller can use the figures in cents without
  // parsing the text.
  return { linhas, dre, dfc }
}
