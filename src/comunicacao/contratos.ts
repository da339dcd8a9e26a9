import type { Funcao } from '@nuvem/servidor/funcoes/funcao'
import type { RitmoDosConvites } from './escritorio/tipos'

/**
 * O que as funções do servidor desta sala pedem e respondem, para quem as chama sem ser a tela delas:
 * `noServidor<Contrato<PedidoDeEnvio, RespostaDoEnvio>>('whatsappEnviar')`.
 */
export interface Contrato<Pede, Responde> {
  default: Funcao<Pede, Responde>
}

interface DoAmbiente {
  orgId: string
}

// O número oficial

export interface CredenciaisDoWhatsApp {
  phoneNumberId: string
  token: string
  verifyToken: string
  appSecret: string
  wabaId: string
}

export interface StatusDaConexao {
  conectado: boolean
  numeroExibicao: string
  nome?: string
  /** Falso: o número manda, mas as mensagens dos clientes não chegam. */
  inscrito?: boolean
  conectadoEm?: string
  /** O conector de ensaio da demonstração. */
  ensaio?: true
}

/** `whatsappConectar`, com `acao: 'status'`. */
export interface PedidoDoStatus extends DoAmbiente {
  acao: 'status'
}

/** `whatsappEnviar`: encontra a conversa pela chave do telefone. */
export interface PedidoDeEnvio extends DoAmbiente {
  /** Ou o id da conversa, no contato que esconde o número. */
  telefone: string
  texto: string
  tipo: 'texto' | 'nota' | 'template'
  templateNome?: string
  templateIdioma?: string
  templateParams?: string[]
}
export interface RespostaDoEnvio {
  mensagemId: string
}

/** `waEncaminhar`. */
export type PedidoDeEncaminhar = DoAmbiente & { chave: string } & ({ paraSetorId: string } | { paraUid: string })
export interface RespostaDeEncaminhar {
  destino: string
}

// O número do escritório

/** `waQrAcao`, com `acao: 'responder'`. */
export interface PedidoDeResposta extends DoAmbiente {
  acao: 'responder'
  conversaId: string
  texto: string
}

interface ResultadoDosConvites {
  enfileirados: number
  pulados: { chave: string; nome: string; motivo: string }[]
  estimativa: string
}

/** `waQrAcao`: cada ação, o que ela pede além de `orgId` e `acao`, e o que responde. */
export interface AcoesDoConector {
  // Dos responsáveis pela conexão
  candidatosDaConexao: { pede: object; responde: { pessoas: { uid: string; nome: string; papel: string }[] } }
  definirGestores: { pede: { uids: string[] }; responde: object }
  parear: { pede: object; responde: { codigo: string; venceEm: string } }
  desparear: { pede: object; responde: object }
  qr: { pede: object; responde: { qr: string | null } }
  desconectarNumero: { pede: object; responde: object }
  definirReserva: { pede: { telefone: string }; responde: object }
  ritmo: { pede: RitmoDosConvites; responde: { ritmo: RitmoDosConvites } }
  reenviar: { pede: { itemId: string }; responde: object }
  // De quem abre a tela
  responder: { pede: { conversaId: string; texto: string }; responde: { mensagemId: string } }
  comecar: {
    pede: { pessoa: { tipo: 'colaborador' | 'prestador'; id: string }; texto: string }
    responde: { conversaId: string }
  }
  ler: { pede: { conversaId: string }; responde: object }
  // De quem cria grupos
  criarGrupo: {
    pede: {
      /** Criada ao abrir o formulário: o mesmo pedido, repetido, dá o mesmo grupo. */
      chave: string
      tipo: 'trabalho' | 'vagas'
      nome: string
      descricao: string
      postoId?: string
      pessoas: { tipo: 'colaborador' | 'prestador'; id: string }[]
      modo: 'manual' | 'automatico'
      confirmado: boolean
      publico?: { posto?: string }
    }
    responde: { grupoId: string; aConvidar: number; fora: { nome: string; motivo: string }[]; estimativa: string }
  }
  convidar: { pede: { grupoId: string; pessoas: string[] }; responde: ResultadoDosConvites }
  reenviarConvite: { pede: { grupoId: string; todos?: true; chaves?: string[] }; responde: ResultadoDosConvites }
  renovarLink: { pede: { grupoId: string }; responde: object }
  promoverReserva: { pede: { grupoId: string }; responde: object }
}

// O suporte da plataforma

export interface AnexoDoSuporte {
  caminho: string
  nome: string
  tipo: string
}

/** `acaoDoSuporte`. */
export interface AcoesDoSuporte {
  abrir: {
    pede: {
      /** Criada ao abrir o formulário: o mesmo pedido, repetido, entra uma vez. */
      chave: string
      assunto: string
      categoria: string
      urgencia: string
      texto: string
      anexos: AnexoDoSuporte[]
    }
    responde: { pedidoId: string; numero: number }
  }
  responder: {
    pede: { pedidoId: string; texto: string; anexos: AnexoDoSuporte[]; situacao?: string }
    responde: { situacao: string }
  }
  ler: { pede: { pedidoId: string }; responde: object }
  anexo: { pede: { pedidoId: string; caminho: string }; responde: { endereco: string } }
}
