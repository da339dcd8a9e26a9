interface Nomeado {
  id: string
  nome: string
}

export interface ContratoAEscolher extends Nomeado {
  cliente: string
  ativo: boolean
  servicoId: string | null
  faturaNoMes: boolean
}

/** O pouco que o contador sabe dos cadastros do cliente, que ele não lê. */
export interface OpcoesDaEmpresa {
  contratos: ContratoAEscolher[]
  servicos: Nomeado[]
  categorias: Nomeado[]
  /** O que, por estar a confirmar, impede a nota dos contratos que faturam hoje. */
  aConfirmarHoje: string[]
  centralOrfa: boolean
  /** Os contadores responsáveis que atendem a empresa agora, pelo uid. */
  responsaveis: string[]
}
