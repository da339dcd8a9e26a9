/*
 * Listens to the WhatsApp queue and reports the end of a person's notice to `retomarAviso`.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ItemDaFilaWhatsApp } from '../../tipos'

const AINDA_SAI: ReadonlySet<string> = new Set<ItemDaFilaWhatsApp['estado']>(['pendente', 'saindo'])

/** Como acabou um aviso a uma pessoa que foi pelo número oficial. */
export default gatilho<ItemDaFilaWhatsApp>({
  colecao: 'wa_fila',
  // 'pendente' to 'saindo' is ignored; 'saindo' to 'enviado' fires, and so does a later 'enviado'
  // to 'erro'.
  quando: ({ antes, depois }) =>
    !!antes &&
    depois?.refColecao === 'avisos_a_pessoas' &&
    depois.estado !== antes.estado &&
    !AINDA_SAI.has(depois.estado),
  async executar({ ambiente, depois }, meios) {
    const { refId, estado, motivo = '' } = depois!
    if (!refId) return
    const { retomarAviso } = await import('./avisarPessoa')
    // Cancelled counts as failed, so other channels may follow.
    const houve = estado === 'enviado' ? 'saiu' : 'falhou'
    await retomarAviso(meios, ambiente, refId, 'whatsapp', { houve, forma: 'modelo', ...(motivo && { motivo }) })
  },
})
