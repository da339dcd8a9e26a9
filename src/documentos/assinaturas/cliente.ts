import { recusa } from '@nuvem/comum/erros'
import { CANAIS_DO_CODIGO } from './rascunho'
import type { DisponibilidadeDosCanais, PedidoDeEnvio, ResultadoDoEnvio } from './tipos'

/** O que as telas pedem ao serviço de assinaturas. */
export interface ClienteDeAssinaturas {
  disponibilidade: DisponibilidadeDosCanais
  subirRascunho: (caminho: string, pdf: Blob) => Promise<void>
  /** Recusa com "already-exists" o que já foi enviado. */
  criarEnvelope: (pedido: PedidoDeEnvio) => Promise<ResultadoDoEnvio>
  /** Com `seDevido`, não lembra quem foi lembrado há pouco. */
  agir: (envelopeId: string, pedido: { acao: 'lembrar'; seDevido: boolean }) => Promise<{ lembrados: number }>
}

const motivo = 'A assinatura eletrônica ainda não está disponível neste ambiente.'
const recusar = () => Promise.reject(recusa(motivo))

/** Ainda não há servidor de assinaturas: nenhum canal é oferecido, e todo pedido é recusado dizendo isso. */
export const clienteDeAssinaturas: ClienteDeAssinaturas = {
  disponibilidade: { canais: CANAIS_DO_CODIGO.map(canal => ({ canal, disponivel: false, motivo })), links: [] },
  subirRascunho: recusar,
  criarEnvelope: recusar,
  agir: recusar,
}
