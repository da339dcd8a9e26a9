import type { CompraPorSistema } from '../transporte/taxaDaOperadora'

export type CodigoDaOperadora = 'vr' | 'riocard' | 'jae' | 'apb' | 'alelo'
export type AbaDaOperadora = 'essencial' | 'entrega' | 'faturamento' | 'homologacao'

type Textos<C extends string> = Partial<Record<C, string | null>>
type DoEndereco = 'cep' | 'logradouro' | 'numero' | 'complemento' | 'bairro' | 'cidade' | 'uf'

export type LocalDeEntrega = Textos<DoEndereco | 'codigo' | 'nome' | 'tipoLogradouro' | 'interlocutor'>
export type CentroDeCusto = Textos<'codigo' | 'nome' | 'interlocutor'>
export type CodigoPorPosto = Readonly<Record<string, string | null>>

/** Quando, e por quem, se anotou que a operadora aceitou o primeiro pedido. */
export interface MarcaDoTeste {
  em: string
  porNome?: string | null
}

export type ChaveDeTexto =
  | DoEndereco
  | 'responsavel'
  | 'vrLocalEntrega'
  | 'vrNomeLocal'
  | 'vrTipoLogradouro'
  | 'vrCnpjLocal'
  | 'vrNomeEmpresaCartao'
  | 'vrEmailFinanceiro'
  | `vrEmailResponsavel${1 | 2 | 3}`
  | 'vrDiaCredito'
  | 'vrNomeNoCartao'
  | 'vrBeneficios'
  | 'vrProduto'
  | 'vaProduto'
  | 'rioEntrega'
  | 'rioAgencia'
  | 'rioDiaLiberacao'
  | 'rioVersaoUsuarios'
  | 'rioCidade'
  | 'rioRede'
  | 'rioTipoCartao'
  | 'rioDadosAdicionais'
  | 'idClienteOperadora'
  | 'fornecedor'
  | 'redeRecarga'
  | 'ramoAtividade'
  | 'formatoValor'
  | 'nomeFantasia'
  | 'email'
  | 'ddd'
  | 'telefone'
  | 'aleloVersao'

/** O cadastro de uma empresa em todas as operadoras. Senha e chave de acesso não entram aqui: vão para o cofre. */
export interface DadosDaOperadora extends Textos<ChaveDeTexto> {
  cpfComZerosAEsquerda?: boolean | null
  /** Pelo leiaute. */
  homologado?: Readonly<Partial<Record<string, MarcaDoTeste | null>>>
  compraPorSistema?: CompraPorSistema
  /** Nulo: o produto não se confere com o contrato. */
  vrProdutosContratados?: string[] | null
  vrLocais?: LocalDeEntrega[]
  vrLocalPorPosto?: CodigoPorPosto
  vrCentrosCusto?: CentroDeCusto[]
  vrCentroPadrao?: string | null
  vrCentroPorPosto?: CodigoPorPosto
}

/** Do tempo em que havia um cadastro só para o ambiente inteiro. */
export type DadosAntigosDaOperadora = DadosDaOperadora & Textos<'cnpj' | 'razaoSocial'>

export interface ItemDaConferencia {
  curto: string
  texto: string
  aba: AbaDaOperadora
  campo?: string
}
