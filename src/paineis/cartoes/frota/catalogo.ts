import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeFrota = cartoesDaArea('frota', [])
