/*
 * Clears expired links, then expired codes, Sundays at 03:25.
 */
import { rotina } from '@nuvem/servidor/funcoes/funcao'

export default rotina({
  quando: '25 3 * * 0',
  async executar({ links, codigos }) {
    await links.esquecerVencidos()
    await codigos.esquecerVencidos()
  },
})
