/*
 * Works out which supplier to suggest for a benefit in a company, from past orders and the choices
 * made on screen. The orders are reduced once to a map, and the returned function just looks
 * things up in it, so it has to be created again when either input changes.
 */
import type { Beneficio } from '../compraDeBeneficio'
import { pedidoVivo } from '../pedidos/estados'
import type { CabecalhoDoPedido } from '../pedidos/tipos'

export type FornecedoraDe = (beneficio: Beneficio, empresaId: string) => string

/**
 * Choices and past orders share this key, so both sides must build it here.
 */
export const chaveDaFornecedora = (beneficio: Beneficio, empresaId: string): string => `${beneficio} ${empresaId}`

/** A escolhida agora; sem escolha, a do último pedido da empresa. O primeiro VA segue o VR. */
export function fornecedorasDasEmpresas(
  pedidos: readonly CabecalhoDoPedido[],
  escolhidas: Readonly<Record<string, string>>,
): FornecedoraDe {
  // Later entries overwrite earlier ones in a Map, so the ascending sort makes the newest month
  // win. Within a month one-off orders come first, which lets the regular order prevail.
  const ultimas = new Map(
    pedidos
      .filter(pedido => pedido.beneficio !== 'VT' && pedidoVivo(pedido))
      .sort((a, b) => a.competencia.localeCompare(b.competencia) || Number(!a.avulso) - Number(!b.avulso))
      .map(({ beneficio, empresaId, operadora }) => [chaveDaFornecedora(beneficio, empresaId), operadora]),
  )
  return (beneficio, empresaId) => {
    const chave = chaveDaFornecedora(beneficio, empresaId)
    // `??` skips just missing entries, so a choice stored as '' stays empty instead of falling
    // back to history.
    return escolhidas[chave] ?? ultimas.get(chave) ?? ultimas.get(chaveDaFornecedora('VR', empresaId)) ?? ''
  }
}
