import { acharBemPeloCodigo } from '../../bens/codigos'
import { lerCodigoDoAlmox } from '../../saldos/codigos'
import type { Ativo } from '../../tipos'
import type { ItemDoAlmoxarifado } from '../../tiposDoMaterial'

export type CodigoNaRua =
  | { tipo: 'bem'; id: string }
  | { tipo: 'item'; itemId: string; tamanho: string | null }
  | { tipo: 'nao-achou'; codigo: string }

interface OQueSeProcura {
  /** Com os baixados. Vazio para quem não cuida de bens. */
  ativos: readonly Ativo[]
  /** Vazio para quem não cuida do material. */
  itens: readonly ItemDoAlmoxarifado[]
}

/** O bem, ou o item, que o texto nomeia. O bem vem primeiro: o número dele pode ser o código de barras de um item. */
export function lerCodigo(texto: string, { ativos, itens }: OQueSeProcura): CodigoNaRua {
  const { bem } = acharBemPeloCodigo(texto, ativos)
  if (bem) return { tipo: 'bem', id: bem.id }
  const lido = lerCodigoDoAlmox(texto, itens)
  if (lido?.tipo === 'item' && itens.some(({ id }) => id === lido.itemId)) return lido
  return { tipo: 'nao-achou', codigo: texto.trim() }
}
