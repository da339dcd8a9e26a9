/*
 * Decides through which channels a step of the collection schedule goes out. WhatsApp is tried
 * first when the step asks for it, and whatever stops it becomes a warning that also brings e-mail
 * in. The caller gets the usable channels, the WhatsApp sending data and flags for missing
 * contacts.
 */
import { janelaDoCliente } from '@/comunicacao/conversas/janelas'
import { chaveDaConversa, telefoneDeEnvio } from '@/comunicacao/conversas/telefone'
import type { CanalDaRegua, EtapaDaRegua } from '@/folha/parametros/cobrancaAutomatica'

export interface ContextoDoWhatsapp {
  conectado: boolean
  /** Quando cada contato escreveu pela última vez, pela chave da conversa. */
  ultimaFalaPorChave?: Readonly<Record<string, unknown>>
  agoraMs?: number
  template?: string
}

export interface EnvioPorWhatsapp {
  whatsappPara: string
  whatsappChave: string
  whatsappModo: 'livre' | 'template'
}

/**
 * Gives either `envio` or `aviso`, never both. `faltou` marks a failure tied to this client or
 * conversation; an environment without a connected number gives the warning alone.
 */
function tentarWhatsapp(
  telefone: string | undefined,
  { conectado, ultimaFalaPorChave, agoraMs = Date.now(), template }: ContextoDoWhatsapp,
): { envio?: EnvioPorWhatsapp; aviso?: string; faltou?: true } {
  if (!conectado)
    return { aviso: 'a etapa pede WhatsApp, mas este ambiente não tem número conectado na Meta — foi por e-mail' }
  const numero = telefoneDeEnvio(telefone)
  if (!numero)
    return {
      faltou: true,
      aviso: 'a etapa pede WhatsApp e o contratante não tem número utilizável na ficha (DDD + número)',
    }
  const chave = chaveDaConversa(telefone)
  const { aberta } = janelaDoCliente(ultimaFalaPorChave?.[chave], agoraMs)
  // An open window allows free text even if a template exists. Closed, a template name that is not
  // blank is required.
  if (aberta || template?.trim())
    return { envio: { whatsappPara: numero, whatsappChave: chave, whatsappModo: aberta ? 'livre' : 'template' } }
  return {
    faltou: true,
    aviso:
      'a janela de 24h desta conversa está fechada e o ambiente não tem MODELO aprovado para cobrança — a Meta só entrega template fora da janela, então foi por e-mail',
  }
}

/** O que não pode ir pelo WhatsApp vai por e-mail, dizendo por quê. */
export function canaisDaEtapa(pedido: {
  etapa: Pick<EtapaDaRegua, 'canais'>
  email: string
  telefone?: string
  ambiente: ContextoDoWhatsapp
}) {
  const pedidos = pedido.etapa.canais
  const { envio, aviso, faltou } = pedidos.includes('whatsapp') ? tentarWhatsapp(pedido.telefone, pedido.ambiente) : {}
  // A warning means WhatsApp failed, so e-mail is wanted even if the step lists only 'whatsapp'.
  const querEmail = pedidos.includes('email') || !!aviso
  const faltouEmail = querEmail && !pedido.email.includes('@')
  const canais: CanalDaRegua[] = querEmail && !faltouEmail ? ['email'] : []
  if (envio) canais.push('whatsapp')
  const avisos = aviso ? [aviso] : []
  if (faltouEmail) avisos.push('não há e-mail na ficha do contratante')
  // `canais` may be empty: a step with only WhatsApp, no phone and no e-mail returns both flags
  // and two warnings.
  return { canais, ...envio, avisos, faltouEmail, faltouWhatsapp: !!faltou }
}
