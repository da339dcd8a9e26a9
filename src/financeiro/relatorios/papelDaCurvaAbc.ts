/*
 * Builds the printed ABC curve report as HTML. papelDaCurvaAbc takes a curve already classified
 * and totalled, makes the main table, adds a second table for those who left the ranking, and
 * hands everything to relatorioDeLista with the remaining filter data. No percentage or class is
 * calculated here: the cells format what the curve brings.
 */
import { type DestaqueDoPapel, dinheiroDoPapel, secaoDoPapel, tabelaDoPapel } from '@/data/papel/blocos'
import { aDireita, dinheiroEmNegrito } from '@/data/papel/celulas'
import { escaparHtml, negrito } from '@/data/papel/html'
import { notaDosAvisos, percentualDoPapel } from '@/data/papel/papelFinanceiro'
import { type RecorteDoRelatorio, relatorioDeLista } from '@/data/papel/relatorioDeLista'
import { type ColunaDeRegistros, linhaDoRegistro, tabelaDeRegistros } from '@/data/papel/tabelaDeRegistros'
import type { CurvaAbc, ItemAbc, Lado } from './curvaAbc'

export const NOME_DO_LADO: Record<Lado, string> = { clientes: 'Cliente', fornecedores: 'Fornecedor' }

const MARCAS = { subiu: ' ▲', caiu: ' ▼', igual: ' =', novo: '' }

/**
 * A previous class B with a rise prints "B ▲". Someone with no previous period prints just "novo",
 * since that change has an empty mark.
 */
export const classeDeAntes = ({ anterior, mudanca }: ItemAbc): string => (anterior?.classe ?? 'novo') + MARCAS[mudanca]

export const tituloDosQueSairam = ({ sairam }: CurvaAbc): string =>
  `Estavam no período anterior e não aparecem neste (${sairam.length})`

/**
 * The lado value doubles as the plural, so 3 gives "3 clientes" and 1 falls back to the lowercased
 * singular, "1 cliente". Zero takes the plural.
 */
export const destaquesDaCurva = ({ lado, porClasse }: CurvaAbc): DestaqueDoPapel[] =>
  porClasse.map(({ classe, itens, valorCentavos, pct }) => ({
    rotulo: `Classe ${classe}`,
    valor: dinheiroDoPapel(valorCentavos),
    apoio: `${itens} ${itens === 1 ? NOME_DO_LADO[lado].toLowerCase() : lado} · ${percentualDoPapel(pct)}`,
  }))

const colunaDoNome = (lado: Lado): ColunaDeRegistros<{ nome: string }> => ({
  cabecalho: NOME_DO_LADO[lado],
  // Names are typed text going into HTML, so they are escaped before they reach the cell.
  celula: ({ nome }) => escaparHtml(nome),
})

function tabelaDosItens({ lado, itens, totalCentavos }: CurvaAbc): string {
  // The position counts from zero, hence the plus one. It follows the order of itens as received,
  // and so does the accumulated percentage, so reordering the rows here would break both.
  const colunas: ColunaDeRegistros<ItemAbc>[] = [
    { cabecalho: '#', largura: '4%', celula: (_, lugar) => String(lugar + 1) },
    { cabecalho: 'Classe', largura: '7%', celula: ({ classe }) => negrito(classe) },
    colunaDoNome(lado),
    aDireita('Valor', '15%', ({ valorCentavos }) => dinheiroDoPapel(valorCentavos)),
    aDireita('%', '7%', ({ pct }) => percentualDoPapel(pct)),
    aDireita('Acumulado', '11%', ({ acumuladoPct }) => percentualDoPapel(acumuladoPct)),
    aDireita('Lanç.', '7%', ({ lancamentos }) => String(lancamentos)),
    aDireita('Ticket médio', '14%', ({ ticketMedioCentavos }) => dinheiroDoPapel(ticketMedioCentavos)),
    aDireita('Antes', '7%', classeDeAntes),
  ]
  // The total row is written by hand and must span the nine columns: 3 before the value, the value
  // itself, and 5 after it. Adding or moving a column means adjusting these spans.
  return tabelaDoPapel(
    colunas,
    itens.map(linhaDoRegistro(colunas)),
    `<tr><td colspan="3"><b>Total</b></td><td class="dir">${dinheiroEmNegrito(totalCentavos)}</td><td colspan="5"></td></tr>`,
  )
}

export function papelDaCurvaAbc({ c, ...recorte }: RecorteDoRelatorio & { c: CurvaAbc }): string {
  const tabela = tabelaDosItens(c)
  const sairam = tabelaDeRegistros<CurvaAbc['sairam'][number]>(
    [
      colunaDoNome(c.lado),
      aDireita('Valor antes', '20%', ({ valorCentavos }) => dinheiroDoPapel(valorCentavos)),
      aDireita('Classe antes', '15%', ({ classe }) => classe),
    ],
    c.sairam,
    '',
  )
  // The section of those who left appears when there is at least one, while linhas counts the
  // ranked items alone.
  return relatorioDeLista(recorte, {
    relatorio: 'relatorio-curva-abc',
    titulo: `Relatório · Curva ABC de ${c.lado}`,
    tituloJanela: `Curva ABC de ${c.lado}`,
    destaques: destaquesDaCurva(c),
    corpo: tabela + (c.sairam.length ? secaoDoPapel(tituloDosQueSairam(c), sairam) : '') + notaDosAvisos(c.avisos),
    linhas: c.itens.length,
  })
}
