import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ItemDaFilaWhatsApp } from '../../tipos'

const AINDA_SAI: ReadonlySet<string> = new Set<ItemDaFilaWhatsApp['estado']>(['pendente', 'saindo'])

export default gatilho<ItemDaFilaWhatsApp>({
  colecao: 'wa_fila',
  quando: ({ antes, depois }) =>
    !!antes &&
    depois?.refColecao === 'avisos_a_pessoas' &&
    depois.estado !== antes.estado &&
    !AINDA_SAI.has(depois.estado),
  async executar({ ambiente, depois }, casa) {
    const { anotarDoWhatsApp } = await import('./avisarPessoa')
    await anotarDoWhatsApp(casa, ambiente, depois!)
  },
})
