import { acharBemPeloCodigo, lerEtiqueta } from '../../bens/codigos'
import { itemDoCodigo } from '../../itens/acharItens'
import { lerCodigoDoAlmox } from '../../saldos/codigos'
import type { Ativo } from '../../tipos'
import type { ItemDoAlmoxarifado } from '../../tiposDoMaterial'

export type CodigoNaRua =
  | { tipo: 'bem'; id: string }
  | { tipo: 'item'; itemId: string; tamanho: string | null }
  | { tipo: 'nao-achou'; codigo: string; motivo?: string }

interface OQueSeProcura {
  /** Com os baixados. Vazio para quem não cuida de bens. */
  ativos: readonly Ativo[]
  /** Vazio para quem não cuida do material. */
  itens: readonly ItemDoAlmoxarifado[]
}

/** O bem, ou o item, que o texto nomeia. O bem vem primeiro: o número dele pode ser o código de barras de um item. */
export function lerCodigo(texto: string, { ativos, itens }: OQueSeProcura): CodigoNaRua {
  const achado = acharBemPeloCodigo(texto, ativos)
  if (achado.bem) return { tipo: 'bem', id: achado.bem.id }
  const lido = lerCodigoDoAlmox(texto, itens)
  if (lido?.tipo === 'item' && itens.some(({ id }) => id === lido.itemId)) return lido
  // Com a etiqueta rasgada, digita-se o código impresso nela.
  const item = lido ? undefined : itemDoCodigo(itens, texto)
  if (item) return { tipo: 'item', itemId: item.id, tamanho: null }
  // O endereço escrito na etiqueta de um bem não diz nada a quem a leu.
  const diz = achado.repetido || lerEtiqueta(texto)
  return { tipo: 'nao-achou', codigo: texto.trim(), ...(diz && { motivo: achado.motivo }) }
}
