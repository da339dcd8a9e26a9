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

/** Vale no ambiente do pedido: do console, a equipe da plataforma conecta o de um cliente sem entrar nele. */
const daConexao =
  <Pedido extends { orgId: string }, Resposta>() =>
  (pedido: Pedido): Promise<Resposta> =>
    noServidor<Contrato<Pedido, Resposta>>('whatsappConectar', { ambiente: pedido.orgId })(pedido)

/** Uma função do servidor responde conforme o que se pede: cada pedido tem aqui o seu nome. */
export const statusDaConexao = daConexao<PedidoDoStatus, StatusDaConexao>()
export const desconectarWhatsApp = daConexao<PedidoDeDesconectar, StatusDaConexao>()
export const conectarWhatsApp = daConexao<CredenciaisDoWhatsApp & { orgId: string }, NumeroConectado>()
export const statusDosAmbientes =
  noServidor<Contrato<{ acao: 'statusTodos' }, { ambientes: Record<string, StatusDaConexao> }>>('whatsappConectar')

export const modelosDoWhatsApp = noServidor<typeof import('./servidor/whatsappModelos.funcao')>('whatsappModelos')
export const carimbarVisibilidade =
  noServidor<typeof import('./servidor/waBackfillVisibilidade.funcao')>('waBackfillVisibilidade')
export const enviarPeloWhatsApp = noServidor<Contrato<PedidoDeEnvio, RespostaDoEnvio>>('whatsappEnviar')
export const encaminharConversa = noServidor<Contrato<PedidoDeEncaminhar, RespostaDeEncaminhar>>('waEncaminhar')
