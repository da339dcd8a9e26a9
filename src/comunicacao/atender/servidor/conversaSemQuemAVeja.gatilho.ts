import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { ConversaWhatsApp } from '../../tipos'
import { caminhoDaConversa } from './mandarMensagem'
import { darAQuemVeja } from './quemVeAConversa'

const DE_QUE_DEPENDE = ['empresaDaPessoa', 'visivelPara', 'status'] as const

/** O colaborador pode ser, ou passar a ser, de uma empresa de que não cuida ninguém a quem se deu a conversa. */
export default gatilho<ConversaWhatsApp>({
  colecao: 'wa_conversas',
  quando: ({ antes, depois }) =>
    !!depois?.empresaDaPessoa && DE_QUE_DEPENDE.some(campo => !iguais(antes?.[campo], depois[campo])),
  async executar({ ambiente, id }, meios) {
    const conversa = await meios.banco.ler<ConversaWhatsApp>(caminhoDaConversa(ambiente, id))
    if (conversa) await darAQuemVeja(meios, ambiente, [conversa])
  },
})
