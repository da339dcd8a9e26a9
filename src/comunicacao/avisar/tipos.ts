import type { Dia } from '@/data/calendario/dias'
import type { AreaDeComunicacao, IdDoAviso, TipoDeEnvio } from '@/data/salas/aviso'
import type { DonosDoRegistro } from '@/sessao/permissoes/limites'
import type { PapelBase } from '@/sessao/tipos'

/** O id antigo de um aviso → o de agora: o que se ajustou na central pelo antigo continua valendo. */
export const apelidosDeAvisos: Readonly<Record<string, string>> = {}

/** O remetente que é a conta principal do ambiente. */
export const remetentePrincipal = 'principal'

/** O documento `config/comunicacao`, que todo administrador lê; as senhas ficam no cofre. */
export const DOCUMENTO_DA_COMUNICACAO = 'comunicacao'
/** O documento `config/email`. */
export const DOCUMENTO_DO_EMAIL = 'email'

/** No console da plataforma: uma empresa já mandou hoje o que lhe cabe na conta do servidor. */
export const ALERTA_DO_LIMITE = { especie: 'correio', nome: 'limite-do-dia' } as const

/** Uma conta de e-mail a mais, de uma área ou de um aviso. */
export interface Remetente {
  id: string
  nome: string
  email: string
  responderPara?: string
  provedor?: string
  criadoEm?: string
}

export interface DestinatariosDoAviso {
  papeis: PapelBase[]
  emails: string[]
}

export interface AvisoNaCentral {
  ligado?: boolean
  remetenteId?: string
  /** Vem de `config_privada/comunicacao`. */
  destinatarios?: DestinatariosDoAviso
}

export interface SaudeDoRemetente {
  situacao: 'ok' | 'erro'
  motivo: string
  em: string
}

export interface ConfigDaComunicacao {
  remetentes: Remetente[]
  /** Área → remetente. */
  areas: Record<string, string>
  avisos: Record<string, AvisoNaCentral>
  saude: Record<string, SaudeDoRemetente>
}

/** O documento `config_privada/comunicacao`, que só os administradores leem. */
export interface ConfigReservada {
  id: string
  /** Pelo id do aviso. */
  avisos?: Record<string, DestinatariosDoAviso>
}

export interface ContaDeEmailPrincipal {
  /** Vazio enquanto nenhuma conta está conectada. */
  host?: string
  porta?: number
  usuario?: string
  /** De onde as cartas saem. */
  email?: string
  remetenteNome?: string
  responderPara?: string
  envioDesligado?: boolean
  envioMudadoPor?: string
}

/** Um registro de `emails_enviados`. O texto da carta não fica guardado. */
export interface EmailEnviado {
  id: string
  aviso: string
  /** O que causou a carta, quase sempre a espécie, dois-pontos e um id: "fatura:123". */
  motivo: string
  area: AreaDeComunicacao
  assunto: string
  para: string
  paraPorSetor?: { setor: string; emails: string[] }[]
  /** Os do registro que a causou; sem eles, só a vê quem não tem limites. */
  donos?: DonosDoRegistro
  de: string
  /** Uma data ISO. */
  em: string
  ok: boolean
  /** O envio estava desligado. */
  bloqueado?: boolean
  /** Saiu pela conta principal porque o remetente da área falhou. */
  reserva?: boolean
  /** Pode ter saído: não se repete. */
  incerto?: boolean
  /** O dia em que, sem sair, entrou na conta do que a empresa manda pela conta do servidor: repetida, não conta outra vez. */
  contadaEm?: Dia
  erro?: string
}

/** Pronto para ser guardado no registro que mostra se o aviso saiu. */
export type DesfechoDoEnvio =
  | { ok: true; recusados?: string[] }
  | { ok: false; motivo: string /** Foi a central que o segurou. */; bloqueado?: true }

/** Um número de WhatsApp que leva mensagens do sistema. */
export interface NumeroDeWhatsApp {
  id: string
  canal: 'oficial' | 'qr'
  rotulo: string
  finalidades: TipoDeEnvio[]
  ativo: boolean
  /** Ainda existe na conexão dele. */
  naOrigem: boolean
  situacao: string
}

export type DocumentoVigiado = 'cnv' | 'reciclagem' | 'aso'

export interface AvisoDeDocumentoVencendo {
  ativo: boolean
  antecedenciaDias: number[]
  documentos: DocumentoVigiado[]
}

export type CanalDaPessoa = 'aplicativo' | 'whatsapp' | 'whatsapp-qr' | 'email'

export interface TentativaDeAviso {
  n: number
  canal: CanalDaPessoa
  /** "modelo": o texto aprovado de antemão. */
  forma?: 'modelo'
  estado: string
  em: string
  resultadoEm?: string
  motivo?: string
}

/** Coleção `avisos_a_pessoas`: o que se manda a uma pessoa só, pelo canal que a alcançar. */
export interface AvisoAPessoa {
  id: string
  funcionarioId?: string
  pessoa: { nome: string }
  estado: string
  motivoDoEstado?: string
  aviso: IdDoAviso
  motivo: string
  plano?: { descricao: string; descartes: { canal: CanalDaPessoa; motivo: string }[] }
  /** `valores` é o que entra no modelo aprovado do WhatsApp. */
  conteudo: { titulo: string; texto: string; valores?: readonly string[] }
  tentativas: TentativaDeAviso[]
  /** Por onde chegou. */
  canal?: CanalDaPessoa
  criadoEm: string
}
