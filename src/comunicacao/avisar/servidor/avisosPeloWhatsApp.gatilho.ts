import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ItemDaFilaWhatsApp } from '../../tipos'
import { ehUrgente } from '../filaDoWhatsApp'

/** Sai na hora, se for a hora dele; o resto fica para `filaDoWhatsApp`, de cinco em cinco minutos. */
export default gatilho<ItemDaFilaWhatsApp>({
  colecao: 'wa_fila',
  quando: ({ antes, depois }) =>
    depois?.estado === 'pendente' && antes?.criadoEm !== depois.criadoEm && !ehUrgente(depois),
  async executar({ ambiente, depois }, meios) {
    const { mandarAPessoa } = await import('./andarComAFila')
    await mandarAPessoa(meios, ambiente, depois!.chave, false)
  },
})
