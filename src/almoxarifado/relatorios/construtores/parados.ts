/*
 * Lists items with stock that have gone a given number of days without leaving. estoqueParado does
 * the detection over the items of the chosen category and the optional place; the code here
 * settles the cutoff, narrows by the search and adds up units and value of the rows that remain.
 * The same cutoff feeds the detection, the summary and the empty message.
 */
import { estoqueParado, type ItemParado } from '../../dados/listaDeCompra'
import { dinheiroDoAlmox } from '../../itens/textosDoItem'
import { formatarQuantidade } from '../../saldos/quantidades'
import { colunaDeData, colunaDeDinheiro, colunaDeQuantidade, colunaDoItem } from '../colunas'
import type { ColunaDoRelatorio, DadosDosRelatorios, RecorteDoRelatorio, ResultadoDoRelatorio } from '../modelo'
import { daCategoria, procurar, somaDeQuantidades } from './comum'

const CORTE_PADRAO = 90
const PARADO_DEMAIS = 180

/**
 * Blank, non-numeric, zero and negative input falls back to 90: Number('') is 0 and Number('abc')
 * is NaN, neither of them above 0. '45' gives 45.
 */
export const corteDosParados = (dias: string): number => (Number(dias) > 0 ? Number(dias) : CORTE_PADRAO)

export function parados(recorte: RecorteDoRelatorio, dados: DadosDosRelatorios): ResultadoDoRelatorio<ItemParado> {
  const { itens, saldos, hoje, veValores } = dados
  const corte = corteDosParados(recorte.dias)
  // An empty localId is passed on as undefined, meaning no place was chosen. Nothing is sorted
  // here, so the rows keep the order in which procurar returns them.
  const linhas = procurar(
    estoqueParado(itens.filter(daCategoria(recorte.categoria)), saldos, hoje, corte, recorte.localId || undefined),
    recorte.busca,
    ({ item }) => item.nome,
    ({ item }) => item.codigo ?? '',
  )
  const valor = linhas.reduce((soma, { valorCentavos }) => soma + (valorCentavos ?? 0), 0)
  const colunas: (ColunaDoRelatorio<ItemParado> | false)[] = [
    colunaDoItem(({ item }) => ({ item, nome: item.nome })),
    colunaDeQuantidade('saldo', 'Saldo', { valor: ({ saldo }) => saldo, unidade: ({ item }) => item.unidade || 'un' }),
    veValores && colunaDeDinheiro('valor', 'Valor parado', ({ valorCentavos }) => valorCentavos, valor),
    colunaDeData('saida', 'Última saída', ({ ultimaSaida }) => ultimaSaida, 'nunca saiu'),
    colunaDeData('entrada', 'Última entrada', ({ ultimaEntrada }) => ultimaEntrada),
    colunaDeQuantidade('dias', 'Parado há (dias)', {
      valor: ({ dias }) => dias,
      // 179 days is 'atencao' and 180 is already 'grave'; a null count stays at 'atencao'.
      tom: ({ dias }) => (dias !== null && dias >= PARADO_DEMAIS ? 'grave' : 'atencao'),
    }),
  ]
  return {
    linhas,
    colunas: colunas.filter(coluna => coluna !== false),
    chave: ({ item }) => item.id,
    resumo: [
      { rotulo: 'Itens parados', valor: formatarQuantidade(linhas.length) },
      { rotulo: 'Unidades paradas', valor: formatarQuantidade(somaDeQuantidades(linhas.map(({ saldo }) => saldo))) },
      ...(veValores ? [{ rotulo: 'Valor empatado', valor: dinheiroDoAlmox(valor) }] : []),
      { rotulo: 'Corte', valor: `${corte} dias sem saída` },
    ],
    notas: [
      'A data da última saída e da última entrada vem do saldo do item (gravado pelo servidor a cada movimento) e vale para o item em todos os almoxarifados.',
    ],
    vazio: `Nenhum item com saldo está parado há ${corte} dias ou mais.`,
  }
}
