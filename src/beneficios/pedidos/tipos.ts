import type { Funcionario, ValeTransporteDaFicha } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { Beneficio } from '../compraDeBeneficio'
import type { DestinoNosParametros } from '../operadoras/destinoEmParametros'
import type { FormaDePagamento, PrazoDaOperadora } from '../operadoras/fornecedoras'
import type { IntegracaoVt, TarifaVt } from '../tipos'
import type { ModoDeCompra } from '../transporte/taxaDaOperadora'

/** Nos mapas de dinheiro por posto, a chave do que não é de posto nenhum. */
export const SEM_POSTO = 'sem-posto'

export type EstadoDoPedidoBeneficio =
  'rascunho' | 'conferencia' | 'aprovado' | 'enviado' | 'creditado' | 'conciliado' | 'encerrado' | 'cancelado'

export type AcaoDaTrilhaDoPedido =
  | 'criar'
  | 'editar-rascunho'
  | 'congelar'
  | 'refazer'
  | 'ajustar'
  | 'liberar-direito'
  | 'ciente'
  | 'enviar-para-aprovacao'
  | 'devolver'
  | 'aprovar'
  | 'registrar-arquivo'
  | 'marcar-enviado'
  | 'marcar-creditado'
  | 'encerrar'
  | 'cancelar'
  | 'reabrir'

/** Quem fez, e o instante em ISO. */
export interface Autoria {
  porUid: string
  porNome: string
  em: string
}

export interface TotaisDoPedido {
  estado: 'rascunho' | 'conferencia'
  pessoas: number
  totalCentavos: number
  descontoCentavos: number
  taxaCentavos: number
  taxaPct: number | null
  ajustes: number
}

export interface PrazosDoPedido {
  creditoAte: Dia
  /** O dia útil em que o crédito tem de cair para valer em `creditoAte`. */
  creditoEfetivo: Dia
  pagarAte: Dia
  enviarAte: Dia
  avisarDesde: Dia
  prazo: PrazoDaOperadora
  fonteDoCredito: string
}

export interface DadosDoEnvio {
  numeroOperadora: string
  formaPagamento: FormaDePagamento
  vencimento: Dia
}

export type EnvioDoPedido = DadosDoEnvio & Autoria

export interface ArquivoDoPedido extends Omit<Autoria, 'porUid'> {
  nome: string
  totalCentavos: number
  hash: string
  tradutor: string
  canal: string
  /** Só no da VR, que recusa por linha; os antigos não a têm. */
  linhaDaPrimeiraPessoa?: number
}

export interface AvisoDoPedido {
  chave: string
  texto: string
  /** Os nomes, sozinhos ou seguidos de " —" e um detalhe. */
  pessoas?: string[]
  /** O que se diz de cada uma delas, antes do detalhe. */
  assunto?: string
  /** Não pede ciente, nem segura o pedido. */
  soSeLe?: true
}

export interface TravaDoPedido {
  chave: string
  texto: string
  /** Na trava do direito do mês, quem pode ser liberado. */
  funcionarioId?: string
  /** Na trava do arquivo, o campo dos Parâmetros que a resolve. */
  destino?: DestinoNosParametros
}

export type CienteDoPedido = Pick<AvisoDoPedido, 'chave' | 'texto'> & Autoria

type Retrato = Pick<TotaisDoPedido, 'totalCentavos' | 'pessoas'>

export interface EntradaDaTrilhaDoPedido extends Autoria {
  acao: AcaoDaTrilhaDoPedido
  de: EstadoDoPedidoBeneficio | null
  para: EstadoDoPedidoBeneficio
  antes: Retrato | null
  depois: Retrato
  motivo: string | null
}

export type MotivoDoPedidoAvulso = 'admissao' | 'reajuste' | 'correcao' | 'outro'

export interface AvulsoDoPedido {
  motivo: MotivoDoPedidoAvulso
  de: Dia
  ate: Dia
  observacao: string | null
}

/** O que o sistema teria comprado para um mês que foi comprado por fora dele. */
export interface PrevistoForaDoSistema {
  previstoCentavos: number
  previstoDias: number
  valorDiaCentavos: number
  postoId: string | null
}

/** O que já se sabe perdido do mês em curso, e sai adiantado do pedido do mês seguinte. */
export interface Abatimento {
  competencia: Mes
  ate: Dia
  /** Zero ou negativo. */
  centavos: number
  /** Só no transporte. */
  dias: number | null
  postoId: string | null
  frase: string
  foraDoSistema?: PrevistoForaDoSistema
}

/** Positivo carrega a mais; negativo, a menos. */
export interface AcertoDaLinha {
  centavos: number
  /** Só no transporte. */
  dias: number | null
  saldoCentavos: number
  apuradoAte: Mes
  porPosto: { postoId: string | null; centavos: number }[]
  noTeto: boolean
  porQue: string
  descontoNaFolhaCentavos?: number
  mesCorrente?: Abatimento
}

/** A parte do acerto de uma pessoa que coube na linha dela. */
export interface AcertoNoPedido {
  funcionarioId: string
  centavos: number
  porPosto: Record<string, number>
  descontoNaFolhaCentavos?: number
  mesCorrente?: { competencia: Mes; centavos: number; postoId: string; fora?: PrevistoForaDoSistema }
}

export interface DireitoNoPedido {
  /** O que este pedido compra: depois do ajuste à mão, antes do acerto. */
  dias: number
  centavos: number
  direitoDias: number
  direitoCentavos: number
  liberado: boolean
}

/** O que o pedido sabe de cada pessoa; guarda-se em blocos, fora do cabeçalho. */
export interface ContasDoPedido {
  /** Vazio até as linhas serem congeladas. */
  calculados: Record<string, number>
  /** O mês inteiro de que a linha foi tirada. */
  integral: Record<string, number>
  direito?: Record<string, DireitoNoPedido>
  acertos: AcertoNoPedido[]
}

/** Coleção `beneficios_pedidos`: a compra de um mês de um benefício, de uma operadora, para gente de uma empresa. */
export interface CabecalhoDoPedido {
  id: string
  chave: string
  /** 1 no primeiro da chave; os outros são complementares ou avulsos. */
  sequencia: number
  competencia: Mes
  empresaId: string
  empresaNome: string
  beneficio: Beneficio
  /** No transporte, o cartão. */
  operadora: string
  operadoraNome: string
  estado: EstadoDoPedidoBeneficio
  emAprovacao: boolean
  recorte: 'todos' | 'selecao'
  pessoasIds: string[]
  formaPagamento: FormaDePagamento
  preparadores: string[]
  totais: TotaisDoPedido
  datas: PrazosDoPedido | null
  multaPorAtraso: string | null
  cientes: CienteDoPedido[]
  ajustes: number
  liberadosDireito?: string[]
  /** Zero até o primeiro congelamento. */
  linhasVersao: number
  congeladoEm: string | null
  modoDeCompra: ModoDeCompra | null
  aprovadoPorUid: string | null
  aprovadoPorNome: string | null
  aprovadoEm: string | null
  envio: EnvioDoPedido | null
  creditadoEm: Dia | null
  /** Os pedidos antigos só o ganham com o primeiro arquivo. */
  arquivos?: ArquivoDoPedido[]
  trilha: EntradaDaTrilhaDoPedido[]
  avulso?: AvulsoDoPedido
  /** Como ficou a conta a pagar, e a assinatura que o pedido tinha quando ela foi gravada. */
  contaAPagar?: { assinatura: string; situacao: string; fonte?: boolean; motivo?: string | null }
  /** A versão de cada bloco de contas. */
  blocos?: number[]
  demo?: boolean
}

export type PedidoBeneficio = CabecalhoDoPedido & ContasDoPedido

export interface AjusteDaLinha extends Autoria {
  deCentavos: number
  paraCentavos: number
  /** Só no transporte. */
  deDias: number | null
  paraDias: number | null
  justificativa: string
}

/** Só vale para os números com que foi dada. */
export interface LiberacaoDoDireito extends Autoria {
  motivo: string
  totalDias: number
  totalCentavos: number
  direitoDias: number
  direitoCentavos: number
}

export interface DireitoDaLinha {
  regua: 'dias' | 'valor'
  dias: number
  centavos: number
  outrosDias: number
  outrosCentavos: number
  outros: string[]
  liberacao: LiberacaoDoDireito | null
}

/** Até que dia a convenção da pessoa quer o crédito. */
export interface CreditoDaLinha {
  dia: number
  texto: string
  clausula: string
  politica: string
}

type Identificacao = 'id' | 'nome' | 'cpf' | 'matricula' | 'rg' | 'dataNasc' | 'nomeMae'
type Endereco = 'cep' | 'logradouro' | 'numero' | 'complemento' | 'bairro' | 'cidade' | 'uf'
type Contrato = 'cargo' | 'setor' | 'admissao' | 'empresaId' | 'salarioCentavos'

/** A ficha como estava quando a linha foi feita: é dela que saem os arquivos. */
export interface FichaDaLinha extends Pick<Funcionario, Identificacao | Endereco | Contrato> {
  sexo: string | null
  valeTransporte?: Required<Pick<ValeTransporteDaFicha, 'trechos' | 'cartoes'>>
}

export interface ExplicacaoDaLinha {
  convencao: string | null
  recuo: boolean
  porQueRecuo: string | null
  porQue: string[]
  explicacao: string
  descontosDoMes: { n: number; rotulo: string }[]
  credito: CreditoDaLinha | null
  vtPctDoSalario: number | null
}

export interface CargaDoMes {
  /** No transporte, dias; nos outros, vales. O que se paga por mês é uma unidade só. */
  dias: number
  valorDiaCentavos: number
  carregarCentavos: number
}

export interface LinhaDoPedido extends ExplicacaoDaLinha, CargaDoMes {
  funcionarioId: string
  nome: string
  cpf: string | null
  matricula: string | null
  cargo: string | null
  postoId: string | null
  postoNome: string | null
  ficha: FichaDaLinha
  descontoCentavos: number
  /** O transporte da pessoa somando todos os cartões dela. */
  vtPessoa: CargaDoMes | null
  cartao: string | null
  ajuste: AjusteDaLinha | null
  acerto?: AcertoDaLinha | null
  direito?: DireitoDaLinha
}

export interface ForaDoPedido {
  funcionarioId: string
  nome: string
  valorCentavos: number
  motivo: string
}

/** Coleção `beneficios_pedidos_linhas`, com o id do pedido; as duas listas de pessoas guardam-se em blocos. */
export interface LinhasDoPedido {
  pedidoId: string
  versao: number
  linhas: LinhaDoPedido[]
  tabela: TarifaVt[]
  integracoes: IntegracaoVt[]
  foraDoPedido: ForaDoPedido[]
  /** A versão de cada bloco. */
  blocos?: number[]
}

type DaCompra = 'chave' | 'competencia' | 'empresaId' | 'empresaNome' | 'beneficio' | 'operadora' | 'operadoraNome'

export interface PropostaDoPedido extends Pick<CabecalhoDoPedido, DaCompra | 'multaPorAtraso'> {
  linhas: LinhaDoPedido[]
  foraDoPedido: ForaDoPedido[]
  totalCentavos: number
}

export interface CompraDaPessoaNoMes extends ExplicacaoDaLinha, CargaDoMes {
  func: Funcionario
  posto: { id: string; nome: string; clienteId?: string | null } | null
  escala: { tipoJornada?: string | null } | null
  descontoCentavos: number
  foraPorque: string | null
  multaPorAtraso: string | null
  /** Vazia fora do transporte. */
  porCartao: { sistema: string; valorDiaCentavos: number; carregarCentavos: number }[]
  /** O transporte que não se soube em que cartão carregar. */
  semCartao: { valorCentavos: number; motivo: string } | null
}
