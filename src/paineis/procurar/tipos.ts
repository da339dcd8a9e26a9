export interface EntradaDeTela {
  id: string
  chave: string
  rotulo: string
  caminho: string
  /** O título da parte do menu em que ela está. */
  onde: string
  /** Outras palavras que a acham. */
  palavras: string
}

/** O que a lista mostra, e o texto por onde também se acha. */
export interface ItemDaBusca {
  id: string
  rotulo: string
  apoio?: string
  caminho: string
  procura: string
}

/** Uma tarefa de um artigo da ajuda, que leva à tela onde se faz. */
export interface AcaoDaBusca extends ItemDaBusca {
  grupo: 'acoes'
  apoio: string
  /** A tela. */
  chave: string
  /** O id do artigo. */
  familia: string
  /** Os botões e campos de que os passos falam. */
  rotulos: string
  literal: string
  perguntas: string
}

export type TipoDeCadastro = 'pessoas' | 'postos' | 'clientes' | 'contratos' | 'faturas'

export interface CadastroPesquisavel {
  tipo: TipoDeCadastro
  colecao: string
  destino: string
}

export type GrupoDaBusca = 'telas' | 'acoes' | TipoDeCadastro

export interface GrupoDeResultados {
  grupo: GrupoDaBusca
  titulo: string
  itens: readonly ItemDaBusca[]
  /** Quantos se acharam, além dos que se mostram. */
  total: number
  /** Telas de nome parecido: nada tem o que se digitou. */
  parecidos: boolean
  /** Achados sem uma das palavras que se digitaram: ninguém tem todas. */
  semUmaPalavra: boolean
}

export interface IndiceDaBusca {
  telas: readonly EntradaDeTela[]
  acoes: readonly AcaoDaBusca[]
  cadastros: Readonly<Partial<Record<TipoDeCadastro, readonly ItemDaBusca[]>>>
}
