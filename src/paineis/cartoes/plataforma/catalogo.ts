import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDePlataforma = cartoesDaArea('plataforma', [])
