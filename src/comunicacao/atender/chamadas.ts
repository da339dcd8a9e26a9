import { noServidor } from '@nuvem/cliente/funcoes'
import type {
  Contrato,
  CredenciaisDoWhatsApp,
  PedidoDeEncaminhar,
  PedidoDeEnvio,
  PedidoDoStatus,
  RespostaDeEncaminhar,
  RespostaDoEnvio,
  StatusDaConexao,
} from '../contratos'

interface NumeroConectado {
  nome: string
  numero: string
  inscricaoWaba: { ok: boolean; motivo?: string }
}
type PedidoDeDesconectar = Omit<PedidoDoStatus, 'acao'> & { acao: 'desconectar' }

/** Uma função do servidor responde conforme o que se pede: cada pedido tem aqui o seu nome. */
export const statusDaConexao = noServidor<Contrato<PedidoDoStatus, StatusDaConexao>>('whatsappConectar')
export const desconectarWhatsApp = noServidor<Contrato<PedidoDeDesconectar, StatusDaConexao>>('whatsappConectar')
export const conectarWhatsApp =
  noServidor<Contrato<CredenciaisDoWhatsApp & { orgId: string }, NumeroConectado>>('whatsappConectar')

export const modelosDoWhatsApp = noServidor<typeof import('./servidor/whatsappModelos.funcao')>('whatsappModelos')
export const carimbarVisibilidade =
  noServidor<typeof import('./servidor/waBackfillVisibilidade.funcao')>('waBackfillVisibilidade')
export const enviarPeloWhatsApp = noServidor<Contrato<PedidoDeEnvio, RespostaDoEnvio>>('whatsappEnviar')
export const encaminharConversa = noServidor<Contrato<PedidoDeEncaminhar, RespostaDeEncaminhar>>('waEncaminhar')
