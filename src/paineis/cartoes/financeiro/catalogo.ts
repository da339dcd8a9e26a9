/*
 * Builds the cards of the financeiro area by giving cartoesDaArea an empty list.
 */
import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeFinanceiro = cartoesDaArea('financeiro', [])
