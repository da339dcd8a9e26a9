/** Uma conta que paga. O que ela não diz do arquivo vem da tabela dos bancos. */
export interface ContaDaRemessa extends Partial<PadroesDoBanco> {
  nomeEmpresa: string
  cnpj: string
  bancoCodigo: string
  agencia: string
  agenciaDv?: string
  conta: string
  contaDv?: string
  convenio?: string
}

export interface PadroesDoBanco {
  versaoArquivo: string
  versaoLote: string
  tipoServico: string
  formaLancamento: string
}

/** O documento `config/remessa`. */
export interface RemessaConfig {
  contas?: ContaDaRemessa[]
}

export interface PagamentoDaRemessa {
  /** O título que ele paga; em `ids`, quando são vários. */
  id?: string
  ids?: string[]
  nome: string
  /** O CPF ou o CNPJ de quem recebe. */
  cpf?: string
  chavePix?: string
  pixTipo?: string | null
  valorCentavos: number
  referencia?: string
  /** Quantos títulos ele junta. */
  qtdDiarias?: number
}

export interface RemessaGerada {
  conteudo: string
  nomeArquivo: string
  totalRegistros: number
  totalCentavos: number
  /** Da etiqueta de cada pagamento para os títulos que ele paga. */
  vinculos: Record<string, string[]>
}
