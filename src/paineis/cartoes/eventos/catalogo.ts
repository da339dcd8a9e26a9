import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDeEventos = cartoesDaArea('eventos', [])
