/*
 * Builds the purchase list: how much of each item is available, how long it lasts and how much to
 * buy. listaDeCompra does the calculation over the items left after category and search; here the
 * result is filtered, ordered, coloured and laid out in columns. Two lists run side by side: todas
 * feeds the counters, while linhas, which soComprar may narrow, feeds the table and the cost
 * estimate.
 */
import { DIAS_DE_CONSUMO } from '../../dados/linhasDoRelatorio'
import { type ItemDaListaDeCompra, listaDeCompra, ordemDaListaDeCompra } from '../../dados/listaDeCompra'
import { dinheiroDoAlmox } from '../../itens/textosDoItem'
import { formatarQuantidade } from '../../saldos/quantidades'
import { colunaDeDinheiro, colunaDeQuantidade, colunaDoItem, noTom } from '../colunas'
import { numeroParaCsv } from '../csvDoRelatorio'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { daCategoria, juntos, procurar } from './comum'

/**
 * Zero, negative, NaN and missing numbers all become null, so the column gets no figure instead of
 * a 0 that looks like a real setting.
 */
const positivo = (numero: number | null | undefined): number | null => (numero && numero > 0 ? numero : null)

/**
 * 7 days or fewer is 'grave', more than 7 up to 15 is 'atencao', and 16 is neutral. An unknown
 * duration is neutral too, since null says nothing about a shortage.
 */
function tomDaDuracao(dias: number | null) {
  if (dias === null || dias > 15) return 'neutro'
  return dias <= 7 ? 'grave' : 'atencao'
}

export function reposicao(
  recorte: RecorteDoRelatorio,
  dados: DadosDosRelatorios,
): ResultadoDoRelatorio<ItemDaListaDeCompra> {
  const { localId, categoria, busca, soComprar } = recorte
  const { itens, saldos, consumo, veValores } = dados
  const achados = procurar(
    itens.filter(daCategoria(categoria)),
    busca,
    ({ nome }) => nome,
    ({ codigo, fornecedorNome }) => juntos(codigo, fornecedorNome),
  )
  const todas = listaDeCompra(achados, saldos, consumo, localId || undefined)
  // filter returns a new array, so sorting it in place leaves todas untouched. With soComprar off,
  // every item stays.
  const linhas = todas.filter(({ urgente }) => urgente || !soComprar).sort(ordemDaListaDeCompra)
  // Taken from todas, so this counter and zerados do not change when soComprar is switched. An
  // item at zero that is not urgent stays out of both.
  const urgentes = todas.filter(({ urgente }) => urgente)
  const zerados = urgentes.filter(({ disponivel }) => disponivel <= 0)
  const estimativa = linhas.reduce((soma, { estimativaCentavos }) => soma + (estimativaCentavos ?? 0), 0)
  const unidade = ({ item }: ItemDaListaDeCompra) => item.unidade || 'un'
  // Availability of zero or less wins over urgency. The Disponível cell uses this tone directly,
  // the row only when the item is urgent, so a non-urgent item at zero has a 'grave' cell in a
  // neutral row.
  const tom = ({ disponivel, urgente }: ItemDaListaDeCompra) => {
    if (disponivel <= 0) return 'grave'
    return urgente ? 'atencao' : 'neutro'
  }
  // Kept in a variable because the final column wraps this one's celula in bold. A suggestion of 0
  // becomes null here, while the csv override further down passes the raw number on.
  const comprar = colunaDeQuantidade<ItemDaListaDeCompra>('comprar', 'Comprar', {
    valor: ({ sugestao }) => positivo(sugestao.comprar),
    unidade,
  })
  const colunas: (ColunaDoRelatorio<ItemDaListaDeCompra> | false)[] = [
    colunaDoItem(({ item }) => ({ item, nome: item.nome })),
    { id: 'fornecedor', titulo: 'Fornecedor', texto: ({ item }) => item.fornecedorNome || '—' },
    colunaDeQuantidade('disponivel', 'Disponível', { valor: ({ disponivel }) => disponivel, unidade, tom }),
    colunaDeQuantidade('minimo', 'Mínimo', { valor: ({ item }) => positivo(item.minimo) }),
    colunaDeQuantidade('maximo', 'Máximo', { valor: ({ item }) => positivo(item.maximo) }),
    {
      id: 'consumo',
      titulo: 'Consumo/dia',
      numero: true,
      // Rounds to two decimals: 1.236 becomes 123.6, then 124, then 1.24. A null rate reads 'sem
      // dados', which keeps missing history apart from a real rate of 0; the CSV version rounds in
      // the same way.
      texto: ({ sugestao: { consumoDia } }) =>
        consumoDia === null ? 'sem dados' : formatarQuantidade(Math.round(consumoDia * 100) / 100),
      csv: ({ sugestao: { consumoDia } }) =>
        numeroParaCsv(consumoDia === null ? null : Math.round(consumoDia * 100) / 100),
    },
    {
      id: 'dura',
      titulo: 'Dura',
      numero: true,
      texto: ({ sugestao: { duraDias } }) => (duraDias === null ? '—' : `${duraDias} dias`),
      // The CSV takes the bare number, without the ' dias' suffix that text and cell add.
      csv: ({ sugestao: { duraDias } }) => numeroParaCsv(duraDias),
      celula: ({ sugestao: { duraDias } }) =>
        duraDias === null ? '—' : noTom(`${duraDias} dias`, tomDaDuracao(duraDias)),
    },
    colunaDeQuantidade('ponto', 'Ponto de pedido', { valor: ({ sugestao }) => sugestao.pontoDePedido }),
    colunaDeQuantidade('prazo', 'Prazo (dias)', { valor: ({ item }) => positivo(item.prazoEntregaDias) }),
    {
      ...comprar,
      csv: ({ sugestao }) => numeroParaCsv(sugestao.comprar),
      celula: linha => <b>{comprar.celula?.(linha)}</b>,
    },
    veValores && colunaDeDinheiro('estimativa', 'Estimativa', l => l.estimativaCentavos, estimativa),
    { id: 'situacao', titulo: 'Situação', texto: ({ sugestao }) => sugestao.motivo },
  ]
  return {
    linhas,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ item }) => item.id,
    tomDaLinha: linha => (linha.urgente ? tom(linha) : 'neutro'),
    resumo: [
      {
        rotulo: 'Itens a comprar',
        valor: formatarQuantidade(urgentes.length),
        tom: urgentes.length ? 'atencao' : 'neutro',
      },
      { rotulo: 'Zerados', valor: formatarQuantidade(zerados.length), tom: zerados.length ? 'grave' : 'neutro' },
      {
        rotulo: 'Sem histórico de consumo',
        valor: formatarQuantidade(todas.filter(({ sugestao }) => sugestao.consumoDia === null).length),
      },
      ...(veValores ? [{ rotulo: 'Estimativa da compra', valor: dinheiroDoAlmox(estimativa) }] : []),
    ],
    notas: [
      `Consumo médio = saídas e perdas dos últimos ${DIAS_DE_CONSUMO} dias ÷ ${DIAS_DE_CONSUMO}. Prazo do fornecedor em branco vale 7 dias. Item sem mínimo e sem histórico não gera sugestão — cadastre o mínimo.`,
      'O botão "Abrir pedido de compra" leva à tela de Pedidos de Compra; o pedido ainda abre em branco (o preenchimento automático com esta lista fica para a próxima etapa). Exporte o CSV para copiar as quantidades.',
    ],
    vazio: soComprar
      ? 'Nenhum item precisa de compra neste recorte. Desmarque "Só o que precisa comprar" para ver todos.'
      : 'Nenhum item neste recorte.',
  }
}
