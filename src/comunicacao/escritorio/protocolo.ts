import type { EstadoDaConexaoQr, ReservaDoGrupo } from './tipos'

/** O que o servidor e o programa do computador do escritório dizem um ao outro, descrito em `docs/comunicacao.md`. */
export const CAMINHO_DO_CONECTOR = '/api/conector/:acao'
export const enderecoDoConector = (acao: string): string => CAMINHO_DO_CONECTOR.replace(':acao', acao)

export type PedidoAoPrograma =
  /** `para` é um endereço do WhatsApp, ou um número, com o código do país. */
  | { fazer: 'mandar'; para: string; texto: string }
  | { fazer: 'criar-grupo'; nome: string; descricao: string; soAdministradores: boolean; reserva?: string }
  | { fazer: 'renovar-link'; grupo: string }
  | { fazer: 'promover'; grupo: string; numero: string }
  | { fazer: 'desconectar' }

export interface Desfecho {
  id: string
  /** "incerta": o WhatsApp não disse se saiu. */
  estado: 'enviado' | 'erro' | 'incerta'
  motivo?: string
  /** O endereço de quem recebeu, ou do grupo criado. */
  jid?: string
  link?: string
  reserva?: ReservaDoGrupo
}

export interface Pulso {
  estado: EstadoDaConexaoQr
  numeroFinal?: string
  /** O que o celular do chip tem de ler para se ligar. */
  qr?: string
}

export interface MensagemQueVeio {
  /** O id dela no WhatsApp: entregue outra vez, não se repete. */
  id: string
  /** De quem é a conversa: o contato ou o grupo. */
  jid: string
  /** O número do contato, com o código do país; sem ele, o contato o esconde. */
  numero?: string
  /** Num grupo, quem escreveu. */
  autor?: string
  nomePerfil?: string
  /** Escrita no próprio celular do chip. */
  minha?: boolean
  nomeDoGrupo?: string
  /** De uma foto ou de um áudio sem legenda, o que veio: "Foto", "Áudio". */
  texto: string
  em: string
}

export interface MembrosDoGrupo {
  grupo: string
  /** Os números de todos os que estão nele agora. */
  numeros: string[]
}
