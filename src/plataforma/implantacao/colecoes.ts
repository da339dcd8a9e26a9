import type { AreaDaImplantacao, RespostaGravada } from './tipos'

/** Todas na raiz: são da plataforma, e não do ambiente que se implanta. O registro diz de quem é em `orgId`. */
export const IMPLANTACOES = 'implantacoes'
export const RESPOSTAS_DA_IMPLANTACAO = 'implantacoes_respostas'
export const LINKS_DA_IMPLANTACAO = 'implantacoes_links'
export const APLICACOES_DA_IMPLANTACAO = 'implantacoes_aplicacoes'

/** A dos links e dos códigos; o alvo é o id de um `LinkDaImplantacao`. */
export const FINALIDADE_DA_IMPLANTACAO = 'implantacao'

/** "verde" é a que o cliente terminou; "azul", a que a plataforma conferiu. */
export type EstadoDaArea = 'vermelho' | 'amarelo' | 'verde' | 'azul'

/** O que a página de quem responde também recebe. */
export interface ProgressoDaArea {
  estado: EstadoDaArea
  /** Das perguntas obrigatórias. */
  respondidas: number
  obrigatorias: number
}

export interface ResumoDaArea extends ProgressoDaArea {
  /** Os ids das perguntas. */
  faltam: string[]
  concluidoEm: string | null
  conferidoEm: string | null
  /** De 0 a 100. */
  progresso: number
}

/** Coleção `/implantacoes`; o id é o do ambiente. */
export interface ResumoDaImplantacao {
  id: string
  orgId: string
  orgNome: string
  iniciadaEm: string
  pctGeral?: number
  situacao: 'aberta' | 'encerrada'
  encerradaEm?: string
  /** A última resposta, área terminada ou área conferida. */
  andouEm: string
  setores?: Partial<Record<AreaDaImplantacao, ResumoDaArea>>
}

/** Coleção `/implantacoes_respostas`, uma por pergunta (`caminhoDaResposta`). */
export interface RespostaDaPergunta extends RespostaGravada {
  id: string
  orgId: string
  setor: AreaDaImplantacao
  perguntaId: string
  /** Como a pessoa disse chamar-se. */
  por: { nome: string; email: string }
  /** A mudança que a gravou: repetida, porque a página não soube que chegou, não é conflito com ninguém. */
  envio?: string
}

export interface PessoaDaImplantacao {
  nome: string
  email: string
  /** Só os números, com o DDD. */
  whatsapp: string
}

/** Coleção `/implantacoes_links`, um por área e o de todas (`caminhoDoLink`). */
export interface LinkDaImplantacao {
  id: string
  orgId: string
  setor: 'unificado' | AreaDaImplantacao
  /** Quem recebe os lembretes. */
  responsavel: PessoaDaImplantacao | null
  contatos: PessoaDaImplantacao[]
  /** Quem pode receber o código das áreas com CPF ou dinheiro; o responsável pode sempre, e não se repete aqui. */
  acessoDoCodigo: { modo: 'lista' | 'qualquer'; emails: string[] }
  /** Até quando abrem os endereços já copiados. */
  valeAte: string
  revogadoEm: string | null
  /** O `andouEm` da parada de que a pessoa responsável já foi lembrada: de cada uma se lembra uma vez. */
  cobradoDe?: string
}

export type DecisaoDoItem = 'usar' | 'manter' | 'desfazer'

export type SituacaoDoItem =
  'aguardando' | 'aplicada' | 'igual' | 'do-contador' | 'documento-repetido' | 'apagado' | 'recusada'

export interface ItemAplicado {
  /** O caminho no registro, ou `CADASTRO_INTEIRO`. */
  campo: string
  rotulo: string
  noSistema?: unknown
  novo?: unknown
  /** O que o campo tinha antes de a implantação o mudar. */
  antesDaImplantacao?: unknown
  /** O mesmo, dos campos que mudaram com ele. */
  juntoAntes?: Record<string, unknown>
  /** Junta-se ao que já existe, em vez de o trocar. */
  entra?: 'acrescentar'
  situacao: SituacaoDoItem
  decisao?: DecisaoDoItem
  decididoPor?: string | { nome: string }
  decididoEm?: string
  motivo?: string
}

/** Coleção `/implantacoes_aplicacoes`: um registro do ambiente que as respostas criam ou mudam. */
export interface AplicacaoDaImplantacao {
  id: string
  orgId: string
  setor: AreaDaImplantacao
  perguntaId: string
  /** O id do item ou da empresa respondida. */
  item: string
  colecao: string
  /** "" enquanto ele não existe. */
  registroId: string
  /** Qual registro. */
  rotulo: string
  motivo?: string
  /** "espera": o registro inteiro depende de outro que ainda não entrou. */
  situacao?: 'espera'
  itens: ItemAplicado[]
}

export const caminhoDaImplantacao = (orgId: string): string => `${IMPLANTACOES}/${orgId}`
export const caminhoDaResposta = (orgId: string, perguntaId: string): string =>
  `${RESPOSTAS_DA_IMPLANTACAO}/${orgId}_${perguntaId}`
export const caminhoDoLink = (orgId: string, setor: LinkDaImplantacao['setor']): string =>
  `${LINKS_DA_IMPLANTACAO}/${orgId}_${setor}`
