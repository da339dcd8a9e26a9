export type EnvioDaFatura = 'so_fatura' | 'fatura_e_termo'

export interface ContatoDaCasa {
  id: string
  nome: string
  papel: string
  whatsapp: string
  recebeRelatorio: boolean
  recebeFatura: boolean
}

/** Coleção `eventos_clientes`: quem contrata as noites. */
export interface ClienteDeEvento {
  id: string
  nome: string
  cnpj: string
  contatoNome: string
  telefone: string
  email: string
  observacoes: string
  status: 'Ativo' | 'Inativo'
  /** Nulo segue o padrão do ambiente. */
  envioDaFatura: EnvioDaFatura | null
  contatos: ContatoDaCasa[]
}
