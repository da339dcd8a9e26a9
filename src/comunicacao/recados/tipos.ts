/** Coleção `mensagens`: `threadUid` é a pessoa com quem a central conversa. */
export interface MensagemDeCampo {
  id: string
  threadUid: string
  texto: string
  origem: 'central' | 'campo'
  deNome: string
  autenticacao: 'facial' | 'rubrica' | null
  confiancaFacial: number | null
  em: string
  lidaEm: string | null
  /** Foi com um aviso que toma a tela do telefone: não o chama outra vez. */
  comAviso?: true
}

/** O lado de quem lê ou escreve: a central, ou a pessoa que anda na rua. */
export type LadoDoRecado = MensagemDeCampo['origem']

/** Coleção `mensagens_conversas`, pelo uid da pessoa: o que a central vê de cada conversa sem ler as mensagens dela. */
export interface ConversaComACentral {
  id: string
  threadUid: string
  nome: string
  ultimaEm: string
  ultimoTexto: string
  ultimaOrigem: LadoDoRecado
  /** Quantas cada lado ainda não leu; acima de 99, cem. */
  porLer: Record<LadoDoRecado, number>
}
