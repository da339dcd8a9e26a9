/*
 * Registers the battery card in the plataforma area, with its component handed over as a deferred
 * import and no split by company.
 */
import { tela } from '@/shell/inicio/salas'
import { cartoesDaArea } from '../../quadro/cartao'

export const cartoesDePlataforma = cartoesDaArea('plataforma', [
  {
    id: 'bateria-dos-aparelhos',
    titulo: 'Bateria dos aparelhos',
    oQueResponde: 'Que relógios e celulares vão ficar sem bateria?',
    formato: 'lista',
    separaPorEmpresa: false,
    cartao: tela(() => import('./CartaoBateriaDosAparelhos'), 'CartaoBateriaDosAparelhos'),
  },
])
