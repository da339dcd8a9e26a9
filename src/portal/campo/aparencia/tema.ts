/** As que um modelo da empresa pode trocar, na ordem do editor; as outras saem delas. */
export const CORES_QUE_SE_TROCAM = ['acento', 'topo', 'barra', 'fundo', 'cartao'] as const

export type CorQueSeTroca = (typeof CORES_QUE_SE_TROCAM)[number]

export interface CoresDoTema extends Record<CorQueSeTroca, string> {
  /** O segundo tom dos cartões. */
  cartao2: string
  texto: string
  suave: string
  suave2: string
  borda: string
  acentoTexto: string
  acentoFundo: string
  acentoForte: string
  topoTexto: string
  topoSuave: string
  forte: string
  barraTexto: string
  /** A aba aberta. */
  barraAtivo: string
  ok: string
  okFundo: string
  aviso: string
  avisoFundo: string
  erro: string
  erroFundo: string
}

export interface TemaDoCampo {
  id: string
  numero: number
  nome: string
  escura: boolean
  resumo: string
  cor: CoresDoTema
  /** Em pontos. */
  raio: number
  /** A dos cartões, como o CSS a escreve. */
  sombra: string
}
