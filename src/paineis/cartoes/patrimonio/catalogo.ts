import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDePatrimonio = cartoesDaArea('patrimonio', [])
