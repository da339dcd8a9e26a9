import type { Dia } from '@/data/calendario/dias'
import type { TipoDeEnvio } from '@/data/salas/aviso'

/** Funcionário e prestador de eventos não dividem um grupo. */
export type ClasseDoGrupo = 'funcionario' | 'prestador'

export type SituacaoDoConvidado = 'aguardando' | 'na_fila' | 'enviado' | 'erro' | 'incerta' | 'fora' | 'pelo_link'

export interface ConvidadoDoGrupo {
  tipo: 'colaborador' | 'prestador'
  id: string
  nome: string
  /** A chave da conversa com o celular dele. */
  chave: string
  final: string
  situacao: SituacaoDoConvidado
  motivo: string | null
  itemId: string | null
  envios: number
  enviadoEm: string | null
  ultimoEnvioEm?: string | null
  ultimoEnvioOrigem?: 'automatico' | null
  entrouEm: string | null
  saiuEm?: string | null
}

/** De quem é o grupo: hoje, as pessoas escaladas num posto. */
export interface PublicoDoGrupo {
  posto?: string
}

export interface ReservaDoGrupo {
  estado: 'ok' | 'pendente' | 'convite' | 'falhou'
  motivo?: string
}

/** Coleção `wa_qr_grupos`. */
export interface GrupoDoWhatsAppQr {
  id: string
  /** "trabalho": o de um posto; "vagas": o das diárias de eventos. */
  tipo: 'trabalho' | 'vagas'
  nome: string
  descricao: string
  postoId?: string
  publico?: PublicoDoGrupo
  /** "automatico": quem combina com o grupo recebe o link sem que ninguém peça. */
  modo: 'manual' | 'automatico'
  classe: ClasseDoGrupo
  convidados: Record<string, ConvidadoDoGrupo>
  reserva?: ReservaDoGrupo
  /** O endereço do grupo no WhatsApp; ausente enquanto o computador não o criou. */
  jid?: string
  link?: string
  /** Por que o computador não o criou, ou não lhe renovou o link. */
  problema?: string
  criadoEm: string
  criadoPor?: string
}

export type EstadoDaConexaoQr = 'conectado' | 'desconectado' | 'encerrada' | 'aguardando-qr' | 'conectando'

/** Coleção `wa_qr_estado`, documento "atual". O QR e o código de pareamento nunca estão aqui: abrem a conta inteira. */
export interface EstadoDoConector {
  id: string
  estado?: EstadoDaConexaoQr
  /** A hora do servidor no último sinal do programa. */
  pulsoEm?: string
  numeroFinal?: string
  computador?: string
  pareadoEm?: string
  reserva?: { final: string } | null
  ritmo?: Partial<RitmoDosConvites>
  usoDoDia?: UsoDoDia
  /** O conector de ensaio da demonstração: nada sai do servidor, e não há computador que dê sinal. */
  ensaio?: true
}

/** Os convites que já saíram num dia, de todos os grupos. */
export interface UsoDoDia {
  dia: Dia
  convites: number
}

/** Coleção `wa_qr_ajustes`, documento "atual", só do servidor: o que fica quando se troca de computador. */
export interface AjustesDoConector {
  /** O telefone inteiro; as telas só veem o final. */
  reserva?: string
  ritmo?: RitmoDosConvites
  usoDoDia?: UsoDoDia
  /** Antes disto, nenhum outro convite sai. */
  proximoConviteEm?: string
}

export interface RitmoDosConvites {
  intervaloMinMs: number
  intervaloMaxMs: number
  tetoPorHora: number
}

/** Coleção `wa_qr_gestores`, documento "atual": quem mexe na conexão; sem ninguém, qualquer administrador. */
export interface ResponsaveisDaConexao {
  id: string
  uids: string[]
  pessoas: Record<string, { nome: string; concedidoPorNome: string; concedidoEm: string }>
  /** As etiquetas de quem lê o histórico: as das pessoas da lista, ou "admin". */
  veem: string[]
}

export type AcaoDaConexao =
  | 'parear'
  | 'pareado'
  | 'desparear'
  | 'qr'
  | 'numero'
  | 'desconectarNumero'
  | 'definirReserva'
  | 'ritmo'
  | 'reenviar'
  | 'definirGestores'
export type ResultadoDaAcao = 'feito' | 'recusado' | 'falhou'

/** Coleção `wa_qr_log`: cada ação na conexão, também as recusadas. */
export interface RegistroDaConexao {
  id: string
  /** Sempre "atual": é dessa lista que o registro herda quem o lê. */
  gestoresId: 'atual'
  em: string
  quemUid: string
  quemNome: string
  acao: string
  resultado: string
  detalhe?: string
  motivo?: string
}

export type TipoDeSaida = 'mensagem' | 'convite' | 'criar-grupo' | 'renovar-link' | 'promover-reserva' | 'desconectar'

/** Coleção `wa_qr_fila`: o que o programa do escritório tem de fazer, um de cada vez. */
export interface ItemDeSaidaDoConector {
  id: string
  /** Sempre "atual", como no histórico. */
  gestoresId: 'atual'
  tipo: TipoDeSaida
  /** "tomado": o programa o levou e ainda não disse o que houve. */
  estado: 'pendente' | 'tomado' | 'enviado' | 'incerta' | 'erro' | 'cancelado'
  /** Os convites são "massa", e esperam pelo horário e pelo ritmo; o que alguém pediu sai logo. */
  envio: TipoDeEnvio
  texto?: string
  /** De quem recebe, ou do grupo. */
  nome?: string
  grupoId?: string
  /** A chave dele em `convidados`. */
  convidado?: string
  /** O convite é do envio automático. */
  automatico?: true
  mensagemId?: string
  motivo?: string
  criadoEm: string
  tomadoEm?: string
  feitoEm?: string
}
