/*
 * Builds the printed statement of one client or supplier: identification, highlights, movement
 * table, open documents and notices. papelDoExtratoDeTerceiro joins these blocks and passes them
 * to montarPapel. The balances come ready in the statement; movimentoDoExtrato merely frames its
 * lines with an opening and a closing one. The wording changes with the type of third party,
 * through PALAVRAS_DO_EXTRATO, while the structure stays the same for both.
 */
import { somarDias } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import {
  type DestaqueDoPapel,
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  secaoDoPapel,
} from '@/data/papel/blocos'
import { aDireita } from '@/data/papel/celulas'
import { montarPapel } from '@/data/papel/documentoLayout'
import { escaparHtml } from '@/data/papel/html'
import { notaDoRecorte, notaDosAvisos, rodapeDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import type { RecorteDoRelatorio } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { DocumentoEmAberto, ExtratoDeTerceiro, LinhaDoExtrato, TipoDeTerceiro } from './extratoDeTerceiro'

export const PALAVRAS_DO_EXTRATO: Record<TipoDeTerceiro, { quem: string; aumento: string; reducao: string }> = {
  cliente: { quem: 'Cliente', aumento: 'Faturado', reducao: 'Recebido' },
  fornecedor: { quem: 'Fornecedor', aumento: 'Lançado', reducao: 'Pago' },
}

/**
 * A zero becomes a blank cell, so a movement line shows just the columns it touched. Balances use
 * dinheiroDoPapel directly, because there a zero is information.
 */
export const dinheiroSeHouver = (centavos: number): string => (centavos ? dinheiroDoPapel(centavos) : '')

export const textoDoAtraso = ({ vencido, diasDeAtraso }: DocumentoEmAberto): string =>
  vencido ? `${diasDeAtraso} dia(s)` : '—'

/**
 * A written due rule replaces the date when there is one. The result may therefore be free text,
 * which is why the table escapes it.
 */
export const textoDoVencimento = ({ vencimento, regraDoVencimento }: DocumentoEmAberto): string =>
  regraDoVencimento || dataDoPapel(vencimento)

export const tituloDosAbertos = ({ periodo, emAberto }: ExtratoDeTerceiro): string =>
  `Em aberto em ${dataDoPapel(periodo.ate)} (${emAberto.length})`

export function destaquesDoExtrato(x: ExtratoDeTerceiro): DestaqueDoPapel[] {
  const { aumento, reducao } = PALAVRAS_DO_EXTRATO[x.tipo]
  const { lancadoCentavos, baixadoCentavos, encargosCentavos } = x.resumo
  // The previous balance is the one at the close of the day before the period: a period starting
  // on 01/11/2026 labels it 31/10/2026.
  const vespera = dataDoPapel(somarDias(x.periodo.de, -1))
  // Spreading false adds no property, so a highlight has no apoio at all when the charges or the
  // overdue amount are zero.
  return [
    { rotulo: `Saldo em ${vespera} (anterior)`, valor: dinheiroDoPapel(x.saldoAnteriorCentavos) },
    { rotulo: `${aumento} no período`, valor: dinheiroDoPapel(lancadoCentavos) },
    {
      rotulo: `${reducao} no período`,
      valor: dinheiroDoPapel(baixadoCentavos),
      ...(encargosCentavos > 0 && { apoio: `+ ${dinheiroDoPapel(encargosCentavos)} de juros e multa` }),
    },
    {
      rotulo: `Saldo em ${dataDoPapel(x.periodo.ate)}`,
      valor: dinheiroDoPapel(x.saldoFinalCentavos),
      ...(x.vencidoCentavos > 0 && { apoio: `${dinheiroDoPapel(x.vencidoCentavos)} vencido` }),
    },
  ]
}

/** As linhas, abertas pelo saldo anterior, e a que as fecha. */
export function movimentoDoExtrato(x: ExtratoDeTerceiro): { linhas: LinhaDoExtrato[]; final: LinhaDoExtrato } {
  // The opening and closing lines share this shape, differing in the lines they sum. An empty list
  // leaves the three movement amounts at zero, which the table prints as blanks; the closing line
  // sums the whole period. The balance is passed in rather than recalculated from those sums.
  const saldo = (data: string, descricao: string, saldoCentavos: number, somadas: readonly LinhaDoExtrato[]) => ({
    data,
    documento: '',
    descricao,
    saldoCentavos,
    aumentoCentavos: somaDe(somadas, linha => linha.aumentoCentavos),
    reducaoCentavos: somaDe(somadas, linha => linha.reducaoCentavos),
    encargosCentavos: somaDe(somadas, linha => linha.encargosCentavos),
  })
  // The final line stays apart from linhas so that each caller decides what to do with it: the
  // printed table takes it as its closing row, and the spreadsheet leaves it out.
  return {
    linhas: [saldo(x.periodo.de, 'Saldo anterior', x.saldoAnteriorCentavos, []), ...x.linhas],
    final: saldo(x.periodo.ate, 'Saldo final', x.saldoFinalCentavos, x.linhas),
  }
}

/**
 * Typed by just the two fields it reads, so the same pair of columns fits both the movement lines
 * and the open documents.
 */
const DO_DOCUMENTO: ColunaDeRegistros<{ documento: string; descricao: string }>[] = [
  { cabecalho: 'Documento', largura: '12%', celula: ({ documento }) => escaparHtml(documento) },
  { cabecalho: 'Histórico', celula: ({ descricao }) => escaparHtml(descricao) },
]

/**
 * The headings follow the type: a client sees "Faturado" and "Recebido / abatido", a supplier
 * "Lançado" and "Pago / abatido".
 */
const colunasDoMovimento = (tipo: TipoDeTerceiro): ColunaDeRegistros<LinhaDoExtrato>[] => [
  { cabecalho: 'Data', largura: '11%', celula: ({ data }) => dataDoPapel(data) },
  ...DO_DOCUMENTO,
  aDireita(PALAVRAS_DO_EXTRATO[tipo].aumento, '14%', linha => dinheiroSeHouver(linha.aumentoCentavos)),
  aDireita(`${PALAVRAS_DO_EXTRATO[tipo].reducao} / abatido`, '14%', linha => dinheiroSeHouver(linha.reducaoCentavos)),
  aDireita('Juros e multa', '11%', linha => dinheiroSeHouver(linha.encargosCentavos)),
  aDireita('Saldo', '14%', linha => dinheiroDoPapel(linha.saldoCentavos)),
]

const COLUNAS_DOS_ABERTOS: ColunaDeRegistros<DocumentoEmAberto>[] = [
  ...DO_DOCUMENTO,
  { cabecalho: 'Emissão', largura: '12%', celula: ({ emissao }) => dataDoPapel(emissao) },
  { cabecalho: 'Vencimento', largura: '12%', celula: aberto => escaparHtml(textoDoVencimento(aberto)) },
  aDireita('Atraso', '11%', textoDoAtraso),
  aDireita('Saldo', '14%', ({ saldoCentavos }) => dinheiroDoPapel(saldoCentavos)),
]

type Dados = RecorteDoRelatorio & { x: ExtratoDeTerceiro; nome: string; documento?: string }

export function papelDoExtratoDeTerceiro({ x, nome, documento, filtros, marca }: Dados): string {
  const { linhas, final } = movimentoDoExtrato(x)
  // The order here is the order on paper. With no open documents the && yields the number 0, which
  // the filter before the join must remove, or a stray "0" would be printed. Name and document are
  // joined first and escaped together.
  const blocos = [
    `<p><b>${PALAVRAS_DO_EXTRATO[x.tipo].quem}:</b> ${escaparHtml(documento ? `${nome} · ${documento}` : nome)}</p>`,
    destaquesDoPapel(destaquesDoExtrato(x)),
    notaDoRecorte(filtros),
    tabelaDeRegistros(colunasDoMovimento(x.tipo), linhas, '', final),
    x.emAberto.length && secaoDoPapel(tituloDosAbertos(x), tabelaDeRegistros(COLUNAS_DOS_ABERTOS, x.emAberto, '')),
    notaDosAvisos(x.avisos),
  ]
  // The density is estimated from the movement lines plus the open documents, without counting the
  // opening and closing rows.
  return montarPapel({
    relatorio: 'extrato-terceiro',
    titulo: `Extrato do ${x.tipo}`,
    identificacao: `Extrato — ${nome}`,
    tituloJanela: `Extrato — ${nome}`,
    marca,
    corpo: blocos.filter(Boolean).join(''),
    rodape: rodapeDoPapelFinanceiro(),
    densidade: densidadePelasLinhas(x.linhas.length + x.emAberto.length),
  })
}
