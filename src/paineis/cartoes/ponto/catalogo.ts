import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDePonto = cartoesDaArea('ponto', [])
