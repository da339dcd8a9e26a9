/*
 * Turns an already computed income statement into the HTML of its printed report. papelDre reads
 * the totals straight from the result, formats them as highlights, and joins three blocks into the
 * body: the statement table, the cost centre table and the notices. It then hands everything to
 * relatorioDeLista together with the caller's own data. No total is added up here, so the paper
 * shows the figures of the result it was given. Amounts stay as numbers of cents until a
 * formatting helper turns them into text.
 */
import { dinheiroDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { aDireita, dinheiroEmNegrito, dinheiroPeloSinal, linhaDeNumeros } from '@/data/papel/celulas'
import { escaparHtml, negrito } from '@/data/papel/html'
import { notaDosAvisos, percentualDoPapel } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { ResultadoDaDre, ResumoDaDre } from '../demonstrativos/resumos/montarDre'
import type { TotalDaCategoria } from '../demonstrativos/resumos/porCategoria'

interface Dre extends RecorteDoRelatorio {
  dre: ResultadoDaDre
  nomeDoPosto: (postoId: string) => string
}

/**
 * A summary row with its two display fields added. margem is already text, so the column prints it
 * as it comes and a row can carry a dash instead of a percentage.
 */
type Centro = ResumoDaDre & { nome: string; margem: string }

const COLUNAS_DOS_CENTROS: ColunaDeRegistros<Centro>[] = [
  { cabecalho: 'Centro de custo', celula: centro => negrito(centro.nome) },
  aDireita('Receita', undefined, centro => dinheiroDoPapel(centro.receitaBrutaCentavos)),
  aDireita('Custos', undefined, centro => dinheiroDoPapel(centro.custosCentavos)),
  aDireita('Resultado', undefined, centro => dinheiroPeloSinal(centro.resultadoCentavos)),
  aDireita('Margem', '10%', centro => centro.margem),
]

const total = (rotulo: string, centavos: number) => linhaDeNumeros(negrito(rotulo), '', dinheiroEmNegrito(centavos))

/**
 * Drops the row only when the amount is exactly zero: 0 gives an empty string, while a negative
 * amount still prints.
 */
const totalSeHouve = (rotulo: string, centavos: number) => (centavos ? total(rotulo, centavos) : '')

const categoria = ({ nome, lancamentos, valorCentavos }: TotalDaCategoria) =>
  linhaDeNumeros(escaparHtml(nome), `${lancamentos}×`, dinheiroDoPapel(valorCentavos))

/**
 * Row order follows the arithmetic: each group of category rows comes right before the total it
 * adds up to, and the result closes the table. A group with no categories leaves just its total
 * row.
 */
const demonstracao = (dre: ResultadoDaDre) =>
  tabelaDoPapel(
    [
      { cabecalho: 'Linha' },
      { cabecalho: '', alinhamento: 'direita', largura: '10%' },
      { cabecalho: 'Valor', alinhamento: 'direita', largura: '20%' },
    ],
    [
      total('(=) Receita bruta de serviços', dre.receitaBrutaCentavos),
      ...dre.custosPorCategoria.map(categoria),
      total('(−) Total de custos', dre.custosCentavos),
      total('(=) Lucro bruto', dre.lucroBrutoCentavos),
      ...dre.despesasPorCategoria.map(categoria),
      total('(−) Total de despesas', dre.despesasCentavos),
      // Juros e multas entram no resultado: sem estas linhas, a conta do papel não fecharia.
      totalSeHouve('(+) Receitas financeiras', dre.receitasFinanceirasCentavos),
      totalSeHouve('(−) Despesas financeiras', dre.despesasFinanceirasCentavos),
    ],
    linhaDeNumeros('(=) RESULTADO DO PERÍODO', '', dinheiroPeloSinal(dre.resultadoCentavos)),
  )

function secaoDosCentros({ dre: { porPosto, estrutura }, nomeDoPosto }: Dre): string {
  // With no cost centre the whole section goes, including the structure row, which is not printed
  // alone.
  if (!porPosto.length) return ''
  // The structure goes last, with a fixed name instead of a nomeDoPosto lookup and a dash for the
  // margin.
  const centros = [
    ...porPosto.map(um => ({ ...um, nome: nomeDoPosto(um.postoId), margem: percentualDoPapel(um.margemPct) })),
    { ...estrutura, nome: 'Estrutura (sem centro de custo)', margem: '—' },
  ]
  return secaoDoPapel('Resultado por centro de custo', tabelaDeRegistros(COLUNAS_DOS_CENTROS, centros, ''))
}

export function papelDre(dados: Dre): string {
  const { dre } = dados
  const margem = `margem ${percentualDoPapel(dre.margemPct)}`
  // The Set merges equal ends of the period: A and A print "A", A and B print "A a B". linhas
  // counts category and cost centre rows, not totals or the structure row: 4 costs, 3 expenses and
  // 2 centres give 9.
  return relatorioDeLista(dados, {
    relatorio: 'relatorio-dre',
    titulo: 'DRE · Resultado do período',
    tituloJanela: 'DRE — relatório',
    identificacao: [...new Set([dre.competenciaDe, dre.competenciaAte])].join(' a '),
    rodape: 'Regime de competência — o mês do fato gerador, não do pagamento',
    destaques: [
      { rotulo: 'Receita bruta', valor: dinheiroDoPapel(dre.receitaBrutaCentavos) },
      { rotulo: 'Resultado', valor: dinheiroDoPapel(dre.resultadoCentavos), apoio: margem },
      { rotulo: 'Retido na fonte (informativo)', valor: dinheiroDoPapel(dre.retidoNaFonteCentavos) },
    ],
    corpo:
      secaoDoPapel('Demonstração do resultado', demonstracao(dre)) + secaoDosCentros(dados) + notaDosAvisos(dre.avisos),
    linhas: dre.custosPorCategoria.length + dre.despesasPorCategoria.length + dre.porPosto.length,
  })
}
