import type { Dia } from '@/data/calendario/dias'
import type { TaxaDatada } from '../tipos'
import { ehNumero, parteEmCentavos } from './regraDeDesconto'
import { registrosDe } from './valeTransporte'

/** No "pacote" a operadora cobra pela recarga; no "portal", alguém da empresa digita o pedido, de graça. */
export type ModoDeCompra = 'pacote' | 'portal'
export type CompraPorSistema = Readonly<Partial<Record<string, ModoDeCompra | null>>>

export interface TaxaDaOperadora {
  pct: number
  centavos: number
  condicao: string
  fonte: string
  fonteUrl: string | null
}

/** Custo da empresa: nunca entra no desconto da pessoa. Quem não disse como compra é contado como quem paga. */
export function taxaDaOperadora(
  sistema: string,
  recargaCentavos: number,
  dia: Dia,
  compraPorSistema?: CompraPorSistema | null,
  taxas?: readonly TaxaDatada[],
): { taxa: TaxaDaOperadora | null; porPadrao: boolean; modo: ModoDeCompra } {
  const escolhido = compraPorSistema?.[sistema]
  if (escolhido === 'portal') return { taxa: null, porPadrao: false, modo: 'portal' }
  const [vigente] = registrosDe(taxas)
    .filter(taxa => taxa.sistema === sistema && ehNumero(taxa.pct) && taxa.desde <= dia && dia <= (taxa.ate || dia))
    .sort((a, b) => b.desde.localeCompare(a.desde))
  if (!vigente) return { taxa: null, porPadrao: false, modo: 'pacote' }
  const { pct, condicao, fonte, fonteUrl = null } = vigente
  return {
    taxa: { pct, centavos: parteEmCentavos(recargaCentavos, pct), condicao, fonte, fonteUrl },
    porPadrao: escolhido !== 'pacote',
    modo: 'pacote',
  }
}
