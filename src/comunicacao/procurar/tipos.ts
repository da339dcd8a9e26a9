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

/** Uma tarefa de um artigo da ajuda, que leva à tela onde se faz. */
export interface AcaoDaBusca {
  id: string
  grupo: 'acoes'
  rotulo: string
  apoio: string
  caminho: string
  chave: string
  /** O id do artigo. */
  familia: string
  procura: string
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
