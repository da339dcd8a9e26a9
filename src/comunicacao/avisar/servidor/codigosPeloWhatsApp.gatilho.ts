import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import { ehUrgente } from '../filaDoWhatsApp'

/** Com uma fila só deles: quem espera por um código não espera que saiam cem lembretes. */
export default gatilho<ItemDaFilaWhatsApp>({
  colecao: 'wa_fila',
  quando: ({ antes, depois }) =>
    depois?.estado === 'pendente' && antes?.criadoEm !== depois.criadoEm && ehUrgente(depois),
  async executar({ ambiente, depois }, meios) {
    const { mandarAPessoa } = await import('./andarComAFila')
    await mandarAPessoa(meios, ambiente, depois!.chave, true)
  },
})
