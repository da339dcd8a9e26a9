/**
 * Defines the stored shape of an adjustment request and the vocabulary around it: situations,
 * whose turn it is and the accountant's acts. The unions are derived from the keys of the constant
 * objects, so a new key widens the type by itself. Whose turn it is is not stored; it is worked
 * out from the situation.
 */
export const SOLICITACOES = 'contabil_solicitacoes'

export type VezDaSolicitacao = 'contador' | 'quem_pediu'

export const SITUACOES_DA_SOLICITACAO = {
  aberta: 'Aguardando o contador',
  em_analise: 'Aguardando o contador — rascunho aberto',
  aguardando_quem_pediu: 'Aguardando quem pediu',
  resolvida: 'Resolvida',
  recusada: 'Recusada',
}
export type SituacaoDaSolicitacaoDeAjuste = keyof typeof SITUACOES_DA_SOLICITACAO

/**
 * `resolvida` and `recusada` are in neither list, so vezDaSolicitacao gives null for them. The
 * type demands both turns but not every situation: a new one left out here compiles and belongs to
 * nobody's turn.
 */
export const SITUACOES_DA_VEZ: Record<VezDaSolicitacao, SituacaoDaSolicitacaoDeAjuste[]> = {
  contador: ['aberta', 'em_analise'],
  quem_pediu: ['aguardando_quem_pediu'],
}

export const ATOS_DO_CONTADOR = { aceitar: 'aceitou', perguntar: 'perguntou', recusar: 'recusou' }
export type AtoDoContador = keyof typeof ATOS_DO_CONTADOR

export interface MensagemDoPedido {
  de: VezDaSolicitacao
  nome: string
  em: string
  texto: string
  /**
   * Filled in only for the accountant's decisions.
   */
  acao?: AtoDoContador
}

/** Coleção `contabil_solicitacoes`. A conversa começa pelo motivo. */
export interface SolicitacaoDeAjuste {
  id: string
  empresaId: string
  empresaNome: string
  chave: string
  rotulo: string
  tela: string
  valorSugerido: string
  motivo: string
  situacao: SituacaoDaSolicitacaoDeAjuste
  conversa: MensagemDoPedido[]
  pedidoPorUid: string
  pedidoPorNome: string
  criadaEm: string
  loteId?: string | null
}

export const vezDaSolicitacao = (situacao: SituacaoDaSolicitacaoDeAjuste): VezDaSolicitacao | null =>
  (['contador', 'quem_pediu'] as const).find(vez => SITUACOES_DA_VEZ[vez].includes(situacao)) ?? null

export const nomeDoPedido = ({ rotulo, chave }: SolicitacaoDeAjuste): string => rotulo || chave

/**
 * The fallback shows the raw value if a stored situation has no entry in the table.
 */
export const rotuloDaSituacaoDoPedido = ({ situacao }: SolicitacaoDeAjuste): string =>
  SITUACOES_DA_SOLICITACAO[situacao] ?? situacao
