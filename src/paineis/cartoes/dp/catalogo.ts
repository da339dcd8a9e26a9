import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeDp = cartoesDaArea('dp', [])
