/** O documento `config/whatsapp`: o número oficial conectado. Os segredos dele ficam no cofre. */
export const DOCUMENTO_DA_CONEXAO = 'whatsapp'

export interface ConexaoGuardada {
  conectado: boolean
  phoneNumberId: string
  wabaId: string
  numeroExibicao: string
  nome: string
  /** A conta entrega aqui o que os clientes escrevem. */
  inscrito: boolean
  conectadoEm: string
  /** O conector de ensaio da demonstração: nada sai do servidor. */
  ensaio?: true
}

/** O nome, no cofre, dos segredos da conexão. */
export const SEGREDOS_DA_CONEXAO = 'whatsapp'

export const CONEXAO_DE_TODAS =
  'Por esta conexão passam as mensagens de todas as empresas: só a muda quem administra a empresa toda.'

/** O documento `config/whatsapp_envios`: o que o sistema pode mandar sozinho pelo número oficial. */
export const DOCUMENTO_DOS_ENVIOS = 'whatsapp_envios'

export interface EnviosPeloWhatsApp {
  ligado?: boolean
  /** A `chaveWhatsapp` do aviso → ligado. */
  itens?: Record<string, boolean>
}
