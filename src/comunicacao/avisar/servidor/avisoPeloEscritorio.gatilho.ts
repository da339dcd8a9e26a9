/*
 * Passes the outcome of a message sent by the office number on to retomarAviso, once its status
 * changes and its id belongs to an aviso.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { MensagemDoEscritorio } from '../../tipos'
import { avisoDaMensagem } from '../avisoAPessoa'

/** Como acabou um aviso a uma pessoa que foi pelo número do escritório. */
export default gatilho<MensagemDoEscritorio>({
  colecao: 'wa_qr_mensagens',
  quando: ({ antes, depois }) => !!depois?.status && depois.status !== antes?.status && !!avisoDaMensagem(depois.id),
  async executar({ ambiente, id, depois }, meios) {
    const { retomarAviso } = await import('./avisarPessoa')
    const { status, erro } = depois!
    // An 'incerta' status is reported as 'falhou', with this reason unless erro already gives one.
    const motivo = erro || (status === 'incerta' ? 'não se sabe se saiu' : '')
    const houve = status === 'enviada' ? 'saiu' : 'falhou'
    await retomarAviso(meios, ambiente, avisoDaMensagem(id)!, 'whatsapp-qr', { houve, ...(motivo && { motivo }) })
  },
})
