/*
 * Links purchase orders to the stockroom at two moments. While the items are being chosen, each
 * linked item is checked for existence, size and unit, and a mismatch is refused. On delivery,
 * what newly arrived becomes one entry document, while material still in the old stock has its
 * quantity raised there. By then a unit mismatch only yields a warning, since the goods have
 * already come.
 */
import { recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { tamanhoServe } from '@/almoxarifado/saldos/conferirDocumento'
import { type EstoqueAntigo, idDoItemTrazido } from '@/almoxarifado/saldos/estoqueAntigo'
import { localCentralDoAlmoxarifado } from '@/almoxarifado/saldos/locais'
import { emMilesimos } from '@/almoxarifado/saldos/quantidades'
import { exigirPermissao } from '@/almoxarifado/servidor/acao'
import { lancarDocumento, MesaDoEstoque } from '@/almoxarifado/servidor/mesaDoEstoque'
import type { ItemDoAlmoxarifado, LinhaParaGravar } from '@/almoxarifado/tiposDoMaterial'
import { paraComparar } from '@/data/texto/basico'
import { cotacaoVencedora, unidadeNoEstoque } from '../compras'
import { idDaEntrega } from '../receberCompra'
import type { ItemDaCompra, RecebimentoDaCompra } from '../tipos'
import type { CompraNaMesa } from './compraNaMesa'

/**
 * An item with no unit written never counts as a mismatch.
 */
const emOutraUnidade = ({ unidade }: ItemDaCompra, conta: string): boolean =>
  !!unidade && paraComparar(unidade) !== paraComparar(conta)

/** Um tamanho que não existe, ou duas caixas que entrariam como duas luvas, só apareceriam na entrega, quando o pedido já não se edita. */
export async function conferirItensDoEstoque({ banco, ator }: Contexto, itens: readonly ItemDaCompra[]): Promise<void> {
  for (const pedido of itens) {
    const { almoxItemId, almoxTamanho = '', descricao } = pedido
    if (!almoxItemId) continue
    const item = await banco.ler<ItemDoAlmoxarifado>(`orgs/${ator.orgId}/almox_itens/${almoxItemId}`)
    if (!item) throw recusa(`"${descricao}": o item do almoxarifado não existe mais. Escolha outro.`)
    if (!tamanhoServe(item, undefined, almoxTamanho)) throw recusa(`"${descricao}": escolha o tamanho de ${item.nome}.`)
    const conta = unidadeNoEstoque(item)
    if (emOutraUnidade(pedido, conta))
      throw recusa(`"${descricao}": no almoxarifado conta-se em ${conta}. Escreva nessa unidade quanto se pede.`)
  }
}

/**
 * Only the difference enters stock: 10 received now against 4 before gives 6. A missing quantity
 * counts as 0.
 */
const chegouAgora = (agora: ItemDaCompra, antes: ItemDaCompra): number =>
  emMilesimos((agora.quantidadeRecebida ?? 0) - (antes.quantidadeRecebida ?? 0))

/** O que chegou entra no almoxarifado no mesmo commit da entrega: um não fica sem o outro. Responde o que há para conferir. */
export async function entrarNoEstoque(
  { t, contexto, compra }: CompraNaMesa,
  comAEntrega: readonly ItemDaCompra[],
  { linhas: chegadas, notaFiscal }: Pick<RecebimentoDaCompra, 'linhas' | 'notaFiscal'>,
): Promise<string[]> {
  const mesa = new MesaDoEstoque(t, contexto)
  const tamanhoDe = new Map(chegadas.map(({ itemId, tamanho }) => [itemId, tamanho]))
  const linhas: LinhaParaGravar[] = []
  const avisos: string[] = []
  for (const [i, item] of comAEntrega.entries()) {
    // Items are paired by position, so the list with the delivery must keep the order's sequence.
    // The order must also still be the one from before the delivery: with the updated one the
    // difference would be 0 and nothing would enter.
    const quantidade = chegouAgora(item, compra.itens[i]!)
    const { almoxItemId, almoxTamanho, estoqueId, precoUnitarioCentavos: preco } = item
    if (quantidade <= 0 || !(almoxItemId || estoqueId)) continue
    // O material antigo que já veio para o almoxarifado entra aqui; lá, ninguém mais olha.
    const trazido = !almoxItemId && (await t.ler(`${mesa.raiz}/almox_itens/${idDoItemTrazido(estoqueId!)}`))
    const itemId = almoxItemId ?? (trazido ? trazido.id : null)
    if (itemId) {
      // A price that is not a whole number of cents goes in as no cost: 1250 stays, 1250.5 becomes
      // null.
      const custoUnitarioCentavos = Number.isInteger(preco) ? preco! : null
      // The item is looked up on the desk just below, for its sizes and its unit, so it has to be
      // brought first.
      await mesa.trazer([itemId])
      // A grade pode ter mudado depois do pedido, que já não se edita.
      const temTamanhos = mesa.itens.get(itemId)?.grade?.some(Boolean)
      // The size stated on arrival wins over the one ordered. An item without sizes gets null,
      // even if the order named one.
      const tamanho = (temTamanhos && (tamanhoDe.get(item.id) || almoxTamanho)) || null
      linhas.push({ itemId, tamanho, quantidade, custoUnitarioCentavos })
      // A unidade também.
      const conta = unidadeNoEstoque(mesa.itens.get(itemId))
      if (emOutraUnidade(item, conta))
        avisos.push(`"${item.descricao}": pediu-se em ${item.unidade}, e entrou em ${conta}. Confira o saldo.`)
      continue
    }
    // Still in the old stock: 5 there and 3 arriving leaves 8. If that record is gone, nothing is
    // written for this item.
    const caminho = `${mesa.raiz}/estoque/${estoqueId}` as const
    const antigo = await t.ler<EstoqueAntigo>(caminho)
    if (antigo) t.atualizar(caminho, { quantidade: emMilesimos((antigo.quantidade ?? 0) + quantidade) })
  }
  // A delivery that touches only the old stock ends here, without needing the stockroom
  // permission.
  if (!linhas.length) return []
  exigirPermissao(contexto.ator, 'almoxReceber')
  const { fornecedorId, fornecedorNome } = cotacaoVencedora(compra) ?? {}
  // Built from the order and its count of deliveries, and used as the idempotency key too, so the
  // same delivery tried again yields the same id.
  const documentoId = idDaEntrega(compra.id, compra.recebimentos.length)
  const { paraConferir = [] } = await lancarDocumento(mesa, documentoId, {
    tipo: 'entrada',
    localId: localCentralDoAlmoxarifado.id,
    chaveIdempotencia: documentoId,
    localDestinoId: null,
    destino: null,
    motivo: null,
    observacao: `Recebimento do pedido ${compra.numero ?? ''}`.trim(),
    fornecedorId: fornecedorId ?? null,
    fornecedorNome: fornecedorNome ?? null,
    notaFiscal: notaFiscal || null,
    compraId: compra.id,
    orientacaoPor: null,
    linhas,
  })
  mesa.guardarSaldos()
  return [...paraConferir, ...avisos]
}
