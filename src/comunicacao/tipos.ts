import type { TipoDeEnvio } from '@/data/salas/aviso'
import type { DonosDoRegistro } from '@/sessao/permissoes/limites'

export type OrigemDaConversa = 'oficial' | 'qr'

export interface VinculoDaConversa {
  tipo: 'funcionario' | 'prestador' | 'cliente'
  id: string
  nome: string
}

export interface Atendente {
  uid: string
  nome: string
}

export type DirecaoDaMensagem = 'entrada' | 'saida'

interface Conversa {
  id: string
  /** O que a empresa deu; o que a própria pessoa usa é `nomePerfilWa`. */
  nome?: string
  nomePerfilWa?: string
  vinculo?: VinculoDaConversa | null
  /** Quando o vínculo é um colaborador: apagada a ficha dele, a conversa vai junto. */
  funcionarioId?: string
  /** A empresa dele, que o servidor traz da ficha. */
  empresaDaPessoa?: string
  /** As mensagens que chegaram e ninguém leu. */
  naoLidas: number
  status: 'aberta' | 'resolvida'
  atribuidoA?: Atendente | null
  /** Uma data ISO; ausente na conversa que ainda não tem mensagem. */
  ultimaMsgEm?: string
  ultimaMsgTexto?: string
  ultimaMsgDirecao?: DirecaoDaMensagem
}

/**
 * Quem vê uma conversa do número oficial: "uid:{pessoa}", "grupo:{setor}", o crachá que se deu a algumas pessoas, "fila"
 * (quem faz a triagem) ou "admin".
 */
export type EtiquetaDeVisibilidade = string

/** Coleção `wa_conversas`, do número oficial; o id é a chave da conversa. */
export interface ConversaWhatsApp extends Conversa {
  /** "" no contato que esconde o número. O de fora do Brasil começa com "+". */
  telefone: string
  chave: string
  /** A última fala do contato: dela se contam as 24 horas em que ele aceita texto livre. */
  janelaClienteEm?: string
  visivelPara: EtiquetaDeVisibilidade[]
  /** O número como a plataforma o conhece, às vezes sem o nono dígito: é a ele que se responde. */
  waId?: string
  /** O contato para a plataforma, mesmo quando esconde o número. */
  userId?: string
  robo?: RoboNaConversa
}

/** O que o robô do atendimento lembra de uma conversa. */
export interface RoboNaConversa {
  menuAbertoEm?: string
  automaticasSeguidas?: number
  chamouHumanoEm?: string
  /** Quando alguém da equipe escreveu ou encaminhou, mesmo sem assumir a conversa. */
  equipeAtendeuEm?: string
  naoPerturbe?: boolean
}

/** Coleção `wa_qr_conversas`, do número do escritório; a de um grupo começa com "g_". */
export interface ConversaDoEscritorio extends Conversa {
  /** O endereço do contato ou do grupo no WhatsApp. */
  jid: string
  tipo?: 'grupo'
}

interface Mensagem {
  id: string
  conversaId: string
  /** A nota é só da equipe: o contato nunca a recebe. */
  tipo: 'texto' | 'template' | 'nota'
  direcao: DirecaoDaMensagem
  texto: string
  autorNome?: string
  /** Uma data ISO. */
  em: string
  erro?: string
}

/** Coleção `wa_mensagens`. Sem `status`, ainda está saindo. */
export interface MensagemWhatsApp extends Mensagem {
  status?: 'enviada' | 'entregue' | 'lida' | 'erro'
  /** Saiu pelo conector de ensaio, que não manda nada a ninguém. */
  ensaio?: true
  /** O id dela na plataforma. */
  wamid?: string
  /** A resposta do robô a esta mensagem, e que ainda não começou a sair. */
  respondeA?: string
  porEnviar?: boolean
  /** O item de `wa_fila` que ela cumpre. */
  filaId?: string
}

/** Coleção `wa_qr_mensagens`. Sem `status`, espera na fila do computador do escritório. */
export interface MensagemDoEscritorio extends Mensagem {
  status?: 'enviada' | 'incerta' | 'erro'
  ensaio?: true
}

/** Coleção `wa_contatos`, dos dois números; o id é a chave da conversa. */
export interface ContatoDoWhatsApp {
  id: string
  /** Falso para quem escreveu SAIR, até escrever VOLTAR: nada que a empresa comece chega a ele. */
  recebeMassa: boolean
  em: string
}

export type EstadoDoEnvio = 'pendente' | 'enviado' | 'erro' | 'cancelado' | 'sem-destino'

/** Um texto que a plataforma aprovou de antemão, com o que entra em {{1}}, {{2}}… */
export interface ModeloPreenchido {
  nome: string
  idioma: string
  valores: string[]
  /** O que completa o endereço do botão, ou o código que ele copia. */
  botao?: string
}

/** Coleção `wa_fila`: o que o sistema manda sozinho pelo número oficial. O que cada uma leva está no cofre. */
export interface ItemDaFilaWhatsApp {
  id: string
  /** O `id` de um `AvisoDoSistema`, e a chave dele no WhatsApp. */
  aviso: string
  item: string
  /** "saindo": alguém já o tomou para mandar. */
  estado: EstadoDoEnvio | 'saindo'
  envio: TipoDeEnvio
  /** O registro que o causou. */
  refColecao?: string
  refId?: string
  /** De quem é esse registro. */
  donos?: DonosDoRegistro
  nomeContato: string
  telefone: string
  chave: string
  criadoEm: string
  enviadoEm?: string
  motivo?: string
  /** Quantas vezes alguém a tomou para mandar, e quando foi a última. */
  tentativas?: number
  tomadoEm?: string
  /** A plataforma não a recebeu: até esta hora, espera. */
  tentarEm?: string
  /** Pode ter saído: não se repete. */
  incerto?: true
  /** O registro em `wa_mensagens`, escrito no instante em que ela começou a sair. */
  mensagemId?: string
}
