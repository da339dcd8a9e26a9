import { tamanhoDaPessoa } from '../itens/tamanhoDaPessoa'
import { emMilesimos } from '../saldos/quantidades'
import { chaveDaLinha, saldoNoLocalETamanho } from '../saldos/saldo'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado, TamanhosDaPessoa } from '../tiposDoMaterial'

export interface LinhaPedida {
  chave: string
  itemId: string
  tamanho: string | null
  /** Nula enquanto o que se digitou não se lê. */
  quantidade: number | null
}

let linhasFeitas = 0

/** O mesmo item e tamanho, de novo, soma. */
export function incluirNaRequisicao(
  linhas: readonly LinhaPedida[],
  item: ItemDoAlmoxarifado,
  tamanho: string | null,
  quantidade = 1,
): LinhaPedida[] {
  const chave = chaveDaLinha({ itemId: item.id, tamanho })
  const lugar = linhas.findIndex(linha => chaveDaLinha(linha) === chave)
  const igual = linhas[lugar]
  if (!igual) return [...linhas, { chave: `r${++linhasFeitas}`, itemId: item.id, tamanho, quantidade }]
  return linhas.with(lugar, { ...igual, quantidade: emMilesimos((igual.quantidade ?? 0) + quantidade) })
}

/** Nunca abaixo de um, pelos botões. */
export const comPassoNoPedido = (quantidade: number | null, passo: 1 | -1): number =>
  Math.max(1, emMilesimos((quantidade ?? 0) + passo))

export const disponivelNo = (
  saldo: SaldoDoAlmoxarifado | undefined,
  localId: string,
  tamanho: string | null,
): number => {
  const { saldo: quanto, reservado } = saldoNoLocalETamanho(saldo, localId, tamanho)
  return emMilesimos(quanto - reservado)
}

/** Outra pessoa veste outro tamanho: o que era o sugerido da anterior passa a ser o dela. */
export const paraOutraPessoa = (
  linhas: readonly LinhaPedida[],
  itensPorId: ReadonlyMap<string, ItemDoAlmoxarifado>,
  antes: TamanhosDaPessoa | undefined,
  agora: TamanhosDaPessoa | undefined,
): LinhaPedida[] =>
  linhas.map(linha => {
    const item = itensPorId.get(linha.itemId)
    if (!item) return linha
    const doAnterior = linha.tamanho && linha.tamanho === tamanhoDaPessoa(item, antes)
    return linha.tamanho && !doAnterior ? linha : { ...linha, tamanho: tamanhoDaPessoa(item, agora) }
  })
