import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeRondas = cartoesDaArea('rondas', [])
