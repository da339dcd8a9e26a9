/*
 * Gathers the month's result, cash position, recent months, open receivables and budget into one
 * compact printed page. papelResumoExecutivo receives all the figures ready in ResumoExecutivo,
 * and small functions each turn one part of it into a block of HTML. Those blocks are joined in a
 * fixed reading order: highlights, caveats, cash, months, receivables, budget. Parts without data
 * shrink or disappear instead of printing empty tables.
 */
import type { Dia, Mes } from '@/data/calendario/dias'
import { dataDoPapel, destaquesDoPapel, dinheiroDoPapel, notaDoPapel, secaoDoPapel } from '@/data/papel/blocos'
import { aDireita, CORES, dinheiroEmNegrito, dinheiroOuTraco, dinheiroPeloSinal, naCor } from '@/data/papel/celulas'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml, negrito } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { notaDoRecorte, notaDosAvisos, rodapeDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { tabelaPorMes } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { formatarPercentual } from '@/data/texto/numeros'
import { parteDoTeto } from './papelOrcamento'

type Devedor = { nome: string; emAbertoCentavos: number; vencidoCentavos: number }
/**
 * Shared by the month's total and by each category over its ceiling, so both are read with the
 * same two fields.
 */
type Teto = { orcadoCentavos: number; realizadoCentavos: number }

interface ResultadoDoMes {
  resultadoCentavos: number
  margemPct: number
  /** Nulo quando não há tributos estimados. */
  depoisDosTributosCentavos: number | null
}

export interface ResumoExecutivo {
  mes: Mes
  /**
   * The cash figure is added only here, because apoioDoResultado needs just the result, the margin
   * and the estimate after taxes.
   */
  resultado: ResultadoDoMes & { geracaoOperacionalCentavos: number }
  seisMeses: readonly { mes: Mes; receitaCentavos: number; resultadoCentavos: number }[]
  caixa: {
    disponivelCentavos: number
    horizonteDias: number
    /**
     * Selects the cash note: a day brings the warning with faltaNoApertoCentavos, null brings the
     * positive note with the lowest balance.
     */
    diaDoAperto: Dia | null
    faltaNoApertoCentavos: number
    menorSaldoCentavos: number
    menorSaldoEm: Dia | null
    /** O que muda a conta inteira e não está nela. */
    ressalvas: readonly string[]
  }
  carteira: { totalAbertoCentavos: number; vencidoCentavos: number; maioresDevedores: readonly Devedor[] }
  /**
   * Null means there is no budget to show and removes the section; an object with an empty
   * estourados keeps it, with a positive note.
   */
  orcamento: (Teto & { estourados: readonly (Teto & { nome: string })[] }) | null
  /** O papel leva o nome de uma empresa também quando soma todas. */
  filtros: readonly string[]
  /** O que falta nestes números, como a tela o diz. */
  ressalvas: readonly string[]
  marca: MarcaDoPapel
}

/** O que se lê por baixo do resultado. Sem nada por estimar, os tributos do mês já estão descontados nele. */
export const apoioDoResultado = ({ margemPct, depoisDosTributosCentavos: depois }: ResultadoDoMes): string =>
  [
    `margem de ${formatarPercentual(margemPct, 1)}${depois === null ? '' : ', antes dos tributos'}`,
    depois !== null && `depois, ${formatarCentavos(depois)} (estimado)`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * An overdue amount of zero is left to dinheiroOuTraco, so a debtor who is up to date does not
 * stand out in red.
 */
const COLUNAS_DOS_DEVEDORES: ColunaDeRegistros<Devedor>[] = [
  { cabecalho: 'Maiores devedores', celula: devedor => escaparHtml(devedor.nome) },
  aDireita('Em aberto', '20%', devedor => dinheiroDoPapel(devedor.emAbertoCentavos)),
  aDireita('Vencido', '20%', devedor => dinheiroOuTraco(devedor.vencidoCentavos, CORES.vermelho)),
]

/**
 * Cuts by position, so it needs the year in four digits followed by a separator and the month in
 * two: "2025-03" becomes "03/25".
 */
const mesEAnoCurto = (mes: Mes) => `${mes.slice(5, 7)}/${mes.slice(2, 4)}`

/**
 * Returns one of two notes, so the report states the cash situation in either case.
 */
function notaDoCaixa({ caixa }: ResumoExecutivo): string {
  if (caixa.diaDoAperto)
    return notaDoPapel(
      `<b>Caixa: faltam ${dinheiroDoPapel(caixa.faltaNoApertoCentavos)} em ${dataDoPapel(caixa.diaDoAperto)}</b> — agir antes do aperto (antecipar recebimento ou reprogramar pagamento adiável) custa menos que juros depois.`,
      'atencao',
    )
  // The date is optional: without menorSaldoEm the sentence ends right after the amount.
  const quando = caixa.menorSaldoEm ? ` em ${dataDoPapel(caixa.menorSaldoEm)}` : ''
  return notaDoPapel(
    `<b>Caixa aguenta os próximos ${caixa.horizonteDias} dias.</b> Menor saldo projetado: ${dinheiroDoPapel(caixa.menorSaldoCentavos)}${quando}.`,
    'ok',
  )
}

/**
 * The months are printed as received, in their order and number; nothing here limits the list to
 * six.
 */
const secaoDosMeses = ({ seisMeses }: ResumoExecutivo) =>
  secaoDoPapel(
    'Receita × resultado — últimos meses',
    tabelaPorMes(seisMeses, mesEAnoCurto, [
      ['Receita', mes => dinheiroDoPapel(mes.receitaCentavos)],
      [negrito('Resultado'), mes => dinheiroPeloSinal(mes.resultadoCentavos)],
    ]),
  )

function secaoDaCarteira({ carteira }: ResumoExecutivo): string {
  const { totalAbertoCentavos, vencidoCentavos, maioresDevedores } = carteira
  // Green is kept for the case with nothing overdue; any positive amount turns red.
  const vencido = naCor(vencidoCentavos > 0 ? CORES.vermelho : CORES.verde, dinheiroEmNegrito(vencidoCentavos))
  // With no debtors the table is left out, but the line with the totals still prints.
  const devedores = maioresDevedores.length ? tabelaDeRegistros(COLUNAS_DOS_DEVEDORES, maioresDevedores, '') : ''
  return secaoDoPapel(
    'Carteira em aberto',
    `<p>Total: ${dinheiroEmNegrito(totalAbertoCentavos)} · Vencido: ${vencido}</p>${devedores}`,
  )
}

function secaoDoOrcamento({ orcamento }: ResumoExecutivo): string {
  if (!orcamento) return ''
  const { orcadoCentavos, realizadoCentavos } = orcamento
  // Empty when the ceiling is zero. The template tests it before adding the parentheses, so no
  // empty pair is printed after the spending.
  const parte = parteDoTeto(realizadoCentavos, orcadoCentavos)
  // Each entry shows what was spent and then the ceiling: 120000 cents against 100000 reads as the
  // first amount "de" the second. Names are escaped here because they are placed directly into the
  // note's HTML.
  const estourados = orcamento.estourados.map(
    um => `${escaparHtml(um.nome)} (${dinheiroDoPapel(um.realizadoCentavos)} de ${dinheiroDoPapel(um.orcadoCentavos)})`,
  )
  const nota = estourados.length
    ? notaDoPapel(`<b>Estourando o teto:</b> ${estourados.join(' · ')}`, 'atencao')
    : notaDoPapel('Nenhuma categoria estourando o teto.', 'ok')
  return secaoDoPapel(
    'Orçamento do mês',
    `<p>Orçado: ${dinheiroEmNegrito(orcadoCentavos)} · Realizado: ${dinheiroEmNegrito(realizadoCentavos)}${parte && ` (${parte})`}</p>${nota}`,
  )
}

export function papelResumoExecutivo(resumo: ResumoExecutivo): string {
  const { resultado, caixa, marca } = resumo
  const mes = mesEAnoCurto(resumo.mes)
  // Local shorthand that fixes the shape of the three highlights, each with a supporting text that
  // says on what basis the number stands.
  const destaque = (rotulo: string, centavos: number, apoio: string) => ({
    rotulo,
    valor: dinheiroDoPapel(centavos),
    apoio,
  })
  // With depoisDosTributosCentavos null, the first supporting text is only the margin; otherwise
  // it adds that the margin is before taxes and appends the estimate after them.
  const destaques = destaquesDoPapel([
    destaque(`Resultado de ${mes}`, resultado.resultadoCentavos, apoioDoResultado(resultado)),
    destaque('Geração de caixa no mês', resultado.geracaoOperacionalCentavos, 'operacional, regime de caixa'),
    destaque('Disponível agora', caixa.disponivelCentavos, 'soma das contas do caixa'),
  ])
  // The two sets of caveats stay apart on purpose of reading: the general ones come before any
  // section, and those about cash come right after the cash note they qualify. The local section
  // functions return a string in each case, empty for a missing budget, so the join needs no
  // filter for them.
  return montarPapel({
    relatorio: 'resumo-executivo-financeiro',
    marca,
    titulo: 'Resumo Executivo · Financeiro',
    identificacao: mes,
    corpo: [
      destaques,
      notaDoRecorte(resumo.filtros),
      notaDosAvisos(resumo.ressalvas),
      notaDoCaixa(resumo),
      notaDosAvisos(caixa.ressalvas),
      secaoDosMeses(resumo),
      secaoDaCarteira(resumo),
      secaoDoOrcamento(resumo),
    ].join(''),
    rodape: rodapeDoPapelFinanceiro('Cada número sai do mesmo motor da tela correspondente — este papel só junta'),
    tituloJanela: `Resumo do mês — ${mes}`,
    densidade: 'compacta',
  })
}
