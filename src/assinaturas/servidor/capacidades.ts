import type { Casa } from '@nuvem/servidor/funcoes/funcao'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import type { CapacidadesDeEnvio } from '../tipos'

const SEM_EMAIL = 'O envio de e-mail não está configurado neste ambiente.'
const SEM_ENDERECO = 'O endereço público do sistema não está configurado.'
const SEM_WHATSAPP = 'O WhatsApp ainda não está conectado neste ambiente.'

const canal = <C extends string>(canal: C, motivo: string | false) =>
  motivo ? { canal, disponivel: false, motivo } : { canal, disponivel: true }

/** O que este ambiente consegue mandar agora: o código, e o link. */
export async function capacidadesDoAmbiente(casa: Casa, ambiente: string): Promise<CapacidadesDeEnvio> {
  const semEmail = !(await temComoEnviar(casa, ambiente)) && SEM_EMAIL
  return {
    canais: [canal('email', semEmail), canal('whatsapp', SEM_WHATSAPP)],
    links: [
      canal('link', false),
      canal('painel', false),
      canal('email', semEmail || (!casa.ajustes.enderecoPublico && SEM_ENDERECO)),
      canal('whatsapp', SEM_WHATSAPP),
    ],
  }
}
