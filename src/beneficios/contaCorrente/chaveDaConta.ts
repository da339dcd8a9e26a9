/*
 * Builds the text key that identifies a benefit account, splits it back into benefit and operator,
 * and turns it into a label.
 */
import type { Beneficio } from '../compraDeBeneficio'
import { ROTULOS_DOS_BENEFICIOS } from '../pedidos/estados'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { nomeDoSistema } from '../transporte/cartoes'

/** Cada cartão de transporte é uma conta; a refeição e a alimentação, uma cada. */
export const chaveDaConta = ({ beneficio, operadora }: Pick<PedidoBeneficio, 'beneficio' | 'operadora'>): string =>
  beneficio === 'VT' && operadora ? `VT:${operadora}` : beneficio

/**
 * Relies on two-letter benefit codes: 'VT:abc' gives 'VT' and 'abc', while 'VR' has nothing from
 * position 3 on and gives a null operadora.
 */
export const partesDaChave = (chave: string): { beneficio: Beneficio; operadora: string | null } => ({
  beneficio: chave.slice(0, 2) as Beneficio,
  operadora: chave.slice(3) || null,
})

export function rotuloDaConta(chave: string): string {
  const { beneficio, operadora } = partesDaChave(chave)
  return `${ROTULOS_DOS_BENEFICIOS[beneficio] ?? chave}${operadora ? ` (${nomeDoSistema(operadora)})` : ''}`
}
