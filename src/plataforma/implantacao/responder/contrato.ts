import type { ProgressoDaArea } from '../colecoes'
import type { EmpresaDoGrupo } from '../empresasDoGrupo'
import type { ErroDaResposta, ItemParaEscolher } from '../respostas'
import type { AreaDaImplantacao, RascunhoDaResposta, RespostaGravada } from '../tipos'

// O que a página de quem responde pede a `implantacaoPublica`, e o que ela responde.

/** Quantos caracteres tem a nota de quem ainda não sabe. */
export const MAIOR_NOTA = 1_000

/** Quem responde, como disse chamar-se. */
export interface Respondente {
  nome: string
  email: string
}

export type RespostaNaPagina = Omit<RespostaGravada, 'por'>

export interface AreaNaPagina {
  id: AreaDaImplantacao
  progresso: ProgressoDaArea
  /** Quando o cliente a deu por terminada. */
  concluidoEm: string | null
  /** Enquanto for assim, nada dela vem. */
  precisaCodigo: boolean
  /** Pela pergunta. */
  respostas: Readonly<Partial<Record<string, RespostaNaPagina>>>
}

/** Os itens das listas de que outros campos escolhem, pela pergunta. */
export type ListasParaEscolher = Readonly<Partial<Record<string, readonly ItemParaEscolher[]>>>

export interface DadosDaPagina {
  /** O mesmo em todos os endereços de um link: por ele o aparelho reencontra o que não chegou a mandar. */
  link: string
  empresa: string
  setores: AreaNaPagina[]
  empresas: EmpresaDoGrupo[]
  listas: ListasParaEscolher
}

interface PrecisaDoCodigo {
  ok: false
  motivo: 'codigo'
  mensagem?: string
}

export type RespostaAoResponder =
  | {
      ok: true
      versao: number
      progresso: ProgressoDaArea
      /** A área estava terminada, e a mudança a reabriu. */
      reabriu: boolean
      /** Só quando foram elas que mudaram. */
      empresas?: EmpresaDoGrupo[]
    }
  | { ok: false; motivo: 'conflito'; atual: RespostaNaPagina | null }
  | PrecisaDoCodigo
  | { ok: false; motivo: 'conferido'; mensagem?: string }
  | { ok: false; motivo?: undefined; erros: ErroDaResposta[] }

export type RespostaAoConcluir = { ok: true } | PrecisaDoCodigo | { ok: false; motivo?: undefined; faltam: string[] }

export interface PedidoDeResposta {
  setor: AreaDaImplantacao
  perguntaId: string
  /** Nulo apaga a resposta. */
  valor: RascunhoDaResposta | null
  naoSei: boolean
  nota: string
  /** A última que a página sabe guardada; 0 é nenhuma. */
  versao: number
  /** O mesmo em todas as tentativas de mandar uma mudança: a que chegou sem a página saber não é de outra pessoa. */
  envio: string
  quem: Respondente
}

interface Acao<Pede, Responde> {
  pede: Pede
  responde: Responde
}

export interface AcoesDaPagina {
  abrir: Acao<object, DadosDaPagina>
  pedirCodigo: Acao<{ quem: Respondente }, { mensagem?: string }>
  confirmarCodigo: Acao<{ quem: Respondente; codigo: string }, { sessao: string }>
  responder: Acao<PedidoDeResposta, RespostaAoResponder>
  concluir: Acao<{ setor: AreaDaImplantacao; quem: Respondente }, RespostaAoConcluir>
}

/** Faz um pedido pelo link que está aberto. */
export type PedirPeloLink = <A extends keyof AcoesDaPagina>(
  pedido: { acao: A } & AcoesDaPagina[A]['pede'],
) => Promise<AcoesDaPagina[A]['responde']>
