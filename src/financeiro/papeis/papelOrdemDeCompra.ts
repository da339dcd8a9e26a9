/*
 * Builds the purchase order document for a supplier from one order and its winning quote.
 * papelOrdemDeCompra settles the total and the shared variables first, since the titles, sections
 * and window title depend on them, then prepares each section and lets montarCorpoDoPapel assemble
 * the body. The fixed wording comes from textoDoPapel, looked up by document type and key. The
 * winning quote may not exist, so each value taken from it has a fallback.
 */
import {
  dataDoPapel,
  densidadePelasLinhas,
  destaquesDoPapel,
  dinheiroDoPapel,
  notaDoPapel,
  secaoDoPapel,
  tabelaDoPapel,
} from '@/data/papel/blocos'
import { CORES, linhaDoTotalGeral } from '@/data/papel/celulas'
import { montarCorpoDoPapel } from '@/data/papel/corpo'
import { montarPapel } from '@/data/papel/documentoLayout'
import type { SeloDoPapel } from '@/data/papel/faixas'
import { escaparHtml, negrito, textoEmHtml } from '@/data/papel/html'
import type { MarcaDoPapel } from '@/data/papel/layouts'
import { assinaturaDoBloco, COR_DO_QUITADO, rodapeDoPapelFinanceiro } from '@/data/papel/papelFinanceiro'
import { letraMiuda } from '@/data/papel/tabelaDeRegistros'
import { textoDoPapel } from '@/data/papel/textosDosPapeis'
import { cotacaoVencedora, destinoDaCompra, quantidadeDoItem, totalDoItem, totalDosItens } from '../comprar/compras'
import type { Compra, ItemDaCompra } from '../comprar/tipos'

/**
 * The same key selects the texts and the body layout and identifies the report, so the three must
 * change together.
 */
const TIPO = 'ordem-de-compra'

function dadosDoPedido(pedido: Compra, entrega: string): string {
  const { solicitanteNome, aprovadoPor, aprovadoEm, justificativa } = pedido
  // Undefined leaves the payment part out, while 0 is a valid term and prints "à vista"; 30 prints
  // "30 dias após a nota".
  const prazo = cotacaoVencedora(pedido)?.prazoPagamentoDias
  const partes = [
    solicitanteNome && `Solicitante: ${negrito(solicitanteNome)}`,
    `Entrega/centro de custo: ${negrito(entrega)}`,
    aprovadoPor && `Aprovado por ${negrito(aprovadoPor)}${aprovadoEm ? ` em ${dataDoPapel(aprovadoEm)}` : ''}`,
    prazo !== undefined && `Pagamento: ${prazo ? `${prazo} dias após a nota` : 'à vista'}`,
  ]
  return `<p>${partes.filter(Boolean).join(' · ')}</p>${letraMiuda(justificativa)}`
}

/**
 * Cancellation is tested first, so an order approved and later cancelled shows "Cancelada". An
 * order that is neither gets no stamp.
 */
function seloDoPedido({ estado, aprovadoPor }: Compra): SeloDoPapel | null {
  if (estado === 'cancelado') return { texto: 'Cancelada', cor: CORES.vermelho }
  return aprovadoPor ? { texto: 'Aprovada', cor: COR_DO_QUITADO } : null
}

function linhaDoItem(item: ItemDaCompra, i: number): string {
  const preco = item.precoUnitarioCentavos
  // Without a unit price, or with a price of zero, both the unit and the total cells show a dash;
  // the test looks at preco, not at the value being printed.
  const numeros = [
    escaparHtml(quantidadeDoItem(item)),
    ...[preco ?? 0, totalDoItem(item)].map(valor => (preco ? dinheiroDoPapel(valor) : '—')),
  ]
  return `<tr><td class="cen">${i + 1}</td><td>${negrito(item.descricao)}</td>${numeros.map(numero => `<td class="dir">${numero}</td>`).join('')}</tr>`
}

/**
 * A total of zero removes the footer row, in line with the "a combinar" shown in the highlight.
 */
const tabelaDosItens = (itens: readonly ItemDaCompra[], total: number) =>
  tabelaDoPapel(
    [
      { cabecalho: '#', alinhamento: 'centro', largura: '5%' },
      { cabecalho: 'Descrição' },
      { cabecalho: 'Qtd.', alinhamento: 'direita', largura: '12%' },
      { cabecalho: 'Unitário', alinhamento: 'direita', largura: '15%' },
      { cabecalho: 'Total', alinhamento: 'direita', largura: '15%' },
    ],
    itens.map(linhaDoItem),
    total ? linhaDoTotalGeral('Total do pedido', 4, total) : '',
  )

export function papelOrdemDeCompra(dados: { pedido: Compra; postoNome?: string | null; marca: MarcaDoPapel }): string {
  const { pedido, postoNome, marca } = dados
  const vencedora = cotacaoVencedora(pedido)
  // O cotado é o que se vai pagar; a soma dos preços unitários, arredondados, pode dar outro valor.
  const total = vencedora?.valorTotalCentavos ?? totalDosItens(pedido.itens)
  // An order without a number, or with an empty one, is identified by the first six characters of
  // its id in capitals: "a1b2c3d4" becomes "A1B2C3". These values are also passed to the text
  // lookup and to the body.
  const vars = {
    numero: pedido.numero || pedido.id.slice(0, 6).toUpperCase(),
    fornecedor: vencedora?.fornecedorNome ?? '—',
    entrega: destinoDaCompra(pedido, postoNome),
    empresa: marca.empresa,
  }
  const texto = (chave: string) => textoDoPapel(TIPO, chave, vars)
  // Keyed by section name for montarCorpoDoPapel. Texts that become HTML go through textoEmHtml,
  // and an order without remarks gives an empty section, so its heading doesn't print either.
  const secoes = {
    destaques: destaquesDoPapel([
      { rotulo: 'Fornecedor', valor: vars.fornecedor },
      { rotulo: 'Valor total', valor: total ? dinheiroDoPapel(total) : 'a combinar' },
      { rotulo: 'Prazo de entrega', valor: vencedora?.prazoEntregaDias ? `${vencedora.prazoEntregaDias} dia(s)` : '—' },
    ]),
    dados: secaoDoPapel(texto('secaoDados'), dadosDoPedido(pedido, vars.entrega)),
    itens: secaoDoPapel(texto('secaoItens'), tabelaDosItens(pedido.itens, total)),
    instrucao: notaDoPapel(textoEmHtml(texto('instrucaoFornecedor'))),
    observacoes: pedido.observacao ? secaoDoPapel(texto('secaoObservacoes'), textoEmHtml(pedido.observacao)) : '',
  }
  // The window title prefers the supplier, then the order's own number, then nothing; it does not
  // use the shortened id. The density follows the number of items.
  return montarPapel({
    relatorio: TIPO,
    marca,
    titulo: texto('titulo'),
    identificacao: vars.numero,
    selo: seloDoPedido(pedido),
    corpo: montarCorpoDoPapel(TIPO, secoes, vars, assinaturaDoBloco),
    rodape: rodapeDoPapelFinanceiro(texto('rodape')),
    tituloJanela: `Ordem de compra — ${vencedora?.fornecedorNome ?? pedido.numero ?? ''}`,
    densidade: densidadePelasLinhas(pedido.itens.length),
  })
}
