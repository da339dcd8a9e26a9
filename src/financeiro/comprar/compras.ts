/*
 * Holds the rules shared by the purchase screens: which stage may follow which, what can be done
 * in each, how a total becomes unit prices, and how items are validated and put into words. The
 * functions are pure, working on the values they are given and returning new ones. Stage questions
 * are answered from the purchase's estado, and money is counted in whole centavos.
 */
import type { ItemDoAlmoxarifado } from '@/almoxarifado/tiposDoMaterial'
import { somaDe } from '@/data/empresa/somaDe'
import { lerQuantidade, quantidadeEmTexto } from '@/data/texto/quantidade'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import type { Compra, CotacaoDaCompra, ItemDaCompra, SituacaoDaCompra } from './tipos'

export const rotulosDaSituacaoDaCompra: Record<SituacaoDaCompra, string> = {
  requisicao: 'Requisição',
  cotacao: 'Em cotação',
  'aguardando-aprovacao': 'Aguardando aprovação',
  aprovado: 'Aprovado',
  reprovado: 'Reprovado',
  pedido: 'Pedido enviado',
  'recebido-parcial': 'Recebido em parte',
  concluido: 'Concluído',
  cancelado: 'Cancelado',
}

/**
 * The stages reachable from each one. A quotation may go straight to aprovado or pass through
 * aguardando-aprovacao; a reprovado goes back to cotacao. The empty lists make concluido and
 * cancelado final.
 */
const PASSOS: Record<SituacaoDaCompra, readonly SituacaoDaCompra[]> = {
  requisicao: ['cotacao', 'cancelado'],
  cotacao: ['aguardando-aprovacao', 'aprovado', 'cancelado'],
  'aguardando-aprovacao': ['aprovado', 'reprovado', 'cancelado'],
  aprovado: ['pedido', 'cancelado'],
  reprovado: ['cotacao', 'cancelado'],
  pedido: ['recebido-parcial', 'concluido', 'cancelado'],
  'recebido-parcial': ['concluido', 'cancelado'],
  concluido: [],
  cancelado: [],
}

export const podeMudarDeEtapa = (de: SituacaoDaCompra, para: SituacaoDaCompra): boolean => PASSOS[de].includes(para)

type Etapa = Pick<Compra, 'estado'>

export const aindaSeEdita = ({ estado }: Etapa): boolean => estado === 'requisicao' || estado === 'cotacao'

/**
 * Wider than aindaSeEdita: a reprovado purchase can take new quotations although its items are
 * closed to editing.
 */
export const aindaSeCota = (compra: Etapa): boolean => aindaSeEdita(compra) || compra.estado === 'reprovado'

export const esperaEntrega = ({ estado }: Etapa): boolean => estado === 'pedido' || estado === 'recebido-parcial'

/**
 * Gives undefined while no winner is set, or when the stored id matches none of the quotations.
 */
export const cotacaoVencedora = (
  compra: Partial<Pick<Compra, 'cotacoes' | 'cotacaoVencedoraId'>>,
): CotacaoDaCompra | undefined => compra.cotacoes?.find(({ id }) => id === compra.cotacaoVencedoraId)

/**
 * Rounds because quantities may be fractional; an item without a price counts as zero.
 */
export const totalDoItem = ({ quantidade, precoUnitarioCentavos = 0 }: ItemDaCompra): number =>
  Math.round(quantidade * precoUnitarioCentavos)

/**
 * Adds the already rounded lines, so the total agrees with the sum of the item totals.
 */
export const totalDosItens = (itens: readonly ItemDaCompra[]): number =>
  itens.reduce((total, item) => total + totalDoItem(item), 0)

/**
 * Pelo que cada item costuma custar, se de todos se sabe; senão, pela quantidade. O preço unitário é arredondado: os itens podem
 * somar um pouco mais, ou menos, que o total.
 */
export function repartirValorNosItens(
  itens: readonly ItemDaCompra[],
  totalCentavos: number,
  custos: readonly (number | undefined)[] = [],
): ItemDaCompra[] {
  // One missing or zero cost is enough to drop the costs for all items, since known costs and bare
  // quantities cannot be weighed against each other.
  const sabidos = itens.every((_, i) => custos[i])
  const pesos = itens.map(({ quantidade }, i) => quantidade * (sabidos ? custos[i]! : 1))
  const soma = somaDe(pesos, peso => peso)
  // With no weight to divide by, the items come back with the prices they had.
  if (soma <= 0) return [...itens]
  let resta = totalCentavos
  return itens.map((item, i) => {
    // The last item takes what is left, so the parts add up exactly to the total whatever the
    // earlier roundings. Any drift comes from the unit price below.
    const parte = i === itens.length - 1 ? resta : Math.round((totalCentavos * pesos[i]!) / soma)
    resta -= parte
    // An item of zero quantity gets price 0 instead of a division by zero.
    return { ...item, precoUnitarioCentavos: item.quantidade ? Math.round(parte / item.quantidade) : 0 }
  })
}

export const descricaoDaCompra = ({ itens }: Pick<Compra, 'itens'>): string =>
  `${itens[0]?.descricao || 'Compra'}${itens.length > 1 ? ' e outros' : ''}`

/** `nomeDoPosto` é o do cadastro, que nem toda gente recebe; o que fica guardado no pedido pode já ser outro. */
export const destinoDaCompra = ({ postoId, postoNome }: Compra, nomeDoPosto: string | null | undefined): string =>
  nomeDoPosto || (postoId ? postoNome || 'Posto' : 'Estrutura')

/**
 * Sequence 7 of 2026 gives PC-2026/007; from 1000 on the number simply grows, as padStart does not
 * cut.
 */
export const numeroDaCompra = (ano: string, sequencia: number): string =>
  `PC-${ano}/${String(sequencia).padStart(3, '0')}`

/**
 * Rows whose description is blank or just spaces are ignored, so a spare empty row in the form
 * raises no quantity error.
 */
export const itensDescritos = <I extends Pick<ItemDaCompra, 'descricao'>>(itens: readonly I[]): I[] =>
  itens.filter(({ descricao }) => descricao.trim())

/** Pelo campo e o id do item. */
export function errosDosItens(itens: readonly Pick<ItemDaCompra, 'id' | 'descricao' | 'quantidade'>[]): ErrosPorCampo {
  const descritos = itensDescritos(itens)
  // With nothing described, the message goes to the first row.
  if (!descritos.length) return { [`descricao:${itens[0]?.id}`]: 'Descreva ao menos um item.' }
  // Valid items keep their key with the value false, so count messages, not keys. The negated
  // comparison also catches NaN.
  return Object.fromEntries(
    descritos.map(({ id, descricao, quantidade }) => [
      `quantidade:${id}`,
      !(quantidade > 0) && `Informe a quantidade de "${descricao.trim()}".`,
    ]),
  )
}

/**
 * A supplier typed by name is enough, without an id from the register; that is the case
 * avaliarCotacoes warns about.
 */
export const errosDaCotacao = ({ fornecedorId, fornecedorNome, valorTotalCentavos = 0 }: Partial<CotacaoDaCompra>) => ({
  fornecedorId: !fornecedorId && !fornecedorNome?.trim() && 'Escolha o fornecedor da cotação.',
  valorTotalCentavos: !(valorTotalCentavos > 0) && 'Informe o valor da cotação.',
})

export const MUDOU_DE_ETAPA = 'O pedido mudou de etapa enquanto você editava — reabra para ver como está.'

/**
 * The trim removes the space left behind when the item has no unit.
 */
export const quantidadeDoItem = ({ quantidade, unidade }: Pick<ItemDaCompra, 'quantidade' | 'unidade'>): string =>
  `${quantidadeEmTexto(quantidade)} ${unidade ?? ''}`.trim()

export const unidadeNoEstoque = (item: Pick<ItemDoAlmoxarifado, 'unidade'> | undefined): string => item?.unidade || 'un'

/** "10.000" são dez mil, e não dez. */
export const quantidadeDigitada = (texto = ''): number | null =>
  lerQuantidade(/^[1-9]\d{0,2}(\.\d{3})+(,\d+)?$/.test(texto.trim()) ? texto.replaceAll('.', '') : texto)
