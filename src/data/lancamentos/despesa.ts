import type { Dia, Mes } from '../calendario/dias'
import type { MarcasDaConciliacao } from './conciliacao'
import type { Correcao, Restauracao } from './trilhas'

/** Sem posto nem centro de custo, é da estrutura. */
export interface ParteDoRateio {
  categoriaId: string | null
  postoId: string | null
  centroCustoId: string | null
  centavos: number
}

export interface PedidoNaConta {
  competencia: Mes
  beneficio: string
  carregarCentavos: number
  taxaCentavos: number
  rateio?: { postoId: string; centavos: number }[]
}

export interface ItemDeComissaoNaConta {
  contratoId: string
  clienteId: string
  faturaId?: string
  base: 'faturado' | 'recebido' | 'assinatura'
  /** O mês do faturamento ou do recebimento, que pode ser anterior ao da conta. */
  competenciaOrigem: Mes
  baseCentavos: number
  percentualPct: number
  valorCentavos: number
  estorno?: true
  /** O que o cliente reteve ficou fora da base. */
  semRetencao?: true
}

export interface ComissaoNaConta {
  vendedorId: string
  vendedorNome: string
  competencia: Mes
  itens: ItemDeComissaoNaConta[]
}

/** O dinheiro passou pela conta de outra empresa do grupo, e alguém confirmou. */
export interface CarimboEntreEmpresas {
  empresaDaContaId: string
  confirmadoPor: string
  em: string
}

export interface PagamentoDaDespesa {
  em: Dia
  /** O que saiu da conta, com os encargos. */
  valorCentavos: number
  encargosCentavos?: number
  /** Dos encargos, os que ninguém disse: só o são porque então já não se devia tanto. */
  aMaisCentavos?: number
  contaBancariaId?: string | null
  por?: string | null
  entreEmpresas?: CarimboEntreEmpresas
  /** O desconto que o fornecedor deu nesta baixa: desfeita, ele sai com ela. */
  desconto?: { deCentavos: number; paraCentavos: number }
}

export interface RemessaDaDespesa {
  nsa: number
  etiqueta: string
  arquivo: string
  /** Por onde se pede a segunda via: o nome se repete entre contas pagadoras. */
  arquivoId?: string
  geradaEm: string
  dataPagamento: Dia
  bancoCodigo: string
  bancoNome: string
  valorCentavos: number
  /** A chave como foi no arquivo: a do cadastro pode mudar depois. */
  chavePix?: string
  por: string
  canceladaEm?: Dia
  canceladaMotivo?: string
}

export interface EstornoDoPagamento {
  em: string
  por: string
  motivo: string
  valorPagoCentavos: number
  dataPagamento: Dia | null
}

interface Assinatura {
  porNome: string
  porUid: string
  em: string
}

export interface RecusaDoPagamento extends Assinatura {
  motivo: string
}

export interface ExclusaoDaDespesa {
  motivo: string
  por: string
  porUid: string
  em: string
  statusAnterior: Despesa['status']
}

/** O que quem lança escreve. Ausente e vazio são o mesmo: é com "" (ou []) que se limpa um campo. */
export interface LancamentoDaDespesa {
  descricao?: string
  fornecedorId?: string
  fornecedorNome?: string
  fornecedorDocumento?: string
  referencia?: string
  categoriaId?: string
  /** O texto que veio numa importação, até alguém escolher a categoria. */
  categoriaLegado?: string
  postoId?: string
  centroCustoId?: string
  empresaId?: string
  rateio?: ParteDoRateio[]
  valorCentavos: number
  dataCompetencia?: Dia
  dataVencimento?: Dia
  /** Adiar muda só este dia: o atraso continua a contar do vencimento. */
  previstoPara?: Dia
  linhaDigitavel?: string
  formaPagamento?: string
  observacao?: string
  anexoUrl?: string
  canceladaEm?: string | null
  canceladaPor?: string | null
  contaFixaId?: string
  competenciaFixa?: Mes
  importacao?: { origem: string; chave: string; em: Dia }
  origemCaixa?: { movimentoId: string; contaId: string }
  origemCampo?: { despesaCampoId: string; porNome: string; em: string }
  /** A conta de um pedido de benefício tem o seu próprio rateio, por posto. */
  beneficioPedido?: PedidoNaConta
  comissao?: ComissaoNaConta
  origem?: string
  competenciaFolha?: Mes
  versaoPonte?: number
  pessoas?: number
  canceladaPelaCobertura?: boolean
  /** Paga férias ou 13º que a provisão mensal já levou ao resultado: não é gasto de novo. */
  usoDaProvisao?: boolean
  /** O último dia do termo de rescisão que a fez nascer, se ele deixou de valer: o que ficou por pagar já não é devido. */
  termoSemEfeito?: Dia | ''
  /** Os pedidos de compra de benefício que a folha levou em conta ao lançar este vale. */
  pedidosConsiderados?: string[]
}

/** Coleção `despesas`: uma conta a pagar. Só o servidor a grava. */
export interface Despesa extends LancamentoDaDespesa, MarcasDaConciliacao {
  id: string
  status: 'Pendente' | 'Pago' | 'Cancelada'
  /** A categoria em texto livre dos registros antigos. */
  categoria?: string
  jurosCentavos?: number
  multaCentavos?: number
  descontoCentavos?: number
  dataPagamento?: Dia | null
  valorPagoCentavos?: number
  pagamentos?: PagamentoDaDespesa[]
  ultimoPagamentoEm?: Dia
  contaBancariaId?: string
  estornos?: EstornoDoPagamento[]
  recusaDoPagamento?: RecusaDoPagamento
  aprovacao1?: Assinatura | null
  aprovadoPor?: string | null
  aprovadoPorUid?: string | null
  aprovadoEm?: Dia | null
  criadoPorUid?: string
  criadoPor?: string
  /** O que cada pessoa mudou depois de lançada. */
  correcoes?: Correcao[]
  remessa?: RemessaDaDespesa
  remessasHistorico?: RemessaDaDespesa[]
  exclusao?: ExclusaoDaDespesa | null
  restauracoes?: Restauracao[]
  /** Só nas diárias dos eventos, que não se guardam aqui: o banco disse que pagou. */
  pagaPeloRetorno?: true
}

export interface EscritaDeDespesa {
  op: 'criar' | 'mudar'
  id: string
  campos: Partial<LancamentoDaDespesa & { status: 'Pendente' | 'Cancelada' }>
  /** A divisão como a pessoa a abriu: com outra guardada, a dela não a desfaz. */
  rateioAoAbrir?: ParteDoRateio[]
  /** Se o mês da conta já fechou, ela pesa no primeiro aberto: para se pagar a alguém não se reabre o que se entregou. */
  seFechadoNoSeguinte?: true
  /** Quem responde pela conta que o servidor lança sozinho. */
  criadoPorUid?: string
  /** Só nascem pagos a linha importada de outro sistema e o pagamento em espécie. */
  jaPaga?: { em: Dia; contaBancariaId?: string }
}

export type OperacaoEmDespesa = EscritaDeDespesa | { op: 'apagar'; id: string }

export interface RespostaDasDespesas {
  ids: string[]
  recusas: { id: string; erro: string }[]
}

export const DESPESAS_POR_CHAMADA = 400

export const ORIGEM_DA_PONTE = 'folha'
export const ORIGEM_DA_COMPLEMENTAR = 'folha-complementar'
export const ORIGEM_DO_PEDIDO_DE_BENEFICIO = 'pedido-de-beneficio'
/** Nunca se guarda: uma fatura, ou uma diária, lida dos registros dos eventos. */
export const ORIGEM_DOS_EVENTOS = 'eventos'
export const ORIGEM_DO_INSS_DAS_DIARIAS = 'inss-das-diarias'

/** A equipe dos eventos não é de um posto, e nem por isso é da estrutura. */
export const ehDaEquipeDosEventos = ({ origem }: Pick<Despesa, 'origem'>): boolean =>
  origem === ORIGEM_DOS_EVENTOS || origem === ORIGEM_DO_INSS_DAS_DIARIAS

type Datas = Pick<Despesa, 'dataCompetencia' | 'dataVencimento'>

export const vencimentoDaDespesa = (despesa: Datas): Dia | undefined =>
  despesa.dataVencimento || despesa.dataCompetencia

export const competenciaDaDespesa = (despesa: Datas): Dia | undefined =>
  despesa.dataCompetencia || despesa.dataVencimento

/** O mês da folha que a conta paga: o que ela encareceu depois de ele fechar pesa num mês que tem a sua. */
export const mesDaFolha = ({
  competenciaFolha,
  dataCompetencia,
}: Pick<Despesa, 'competenciaFolha' | 'dataCompetencia'>): Mes =>
  (competenciaFolha || dataCompetencia || '').slice(0, 7)

export const nomeDaDespesa = ({ descricao, fornecedorNome }: Pick<Despesa, 'descricao' | 'fornecedorNome'>): string =>
  descricao || fornecedorNome || 'Despesa'

export const jaSaiuDinheiro = ({ status, pagamentos, valorPagoCentavos = 0, conciliacao }: Despesa): boolean =>
  status === 'Pago' || !!pagamentos?.length || valorPagoCentavos > 0 || !!conciliacao

export const estaEmRemessa = ({ remessa }: Despesa): boolean => !!remessa && !remessa.canceladaEm

/** O valor de uma conta paga, ou que o banco está para pagar, não se muda mais. */
export const valorEstaPreso = (despesa: Despesa): boolean => jaSaiuDinheiro(despesa) || estaEmRemessa(despesa)

export const idDoComplementoDaConta = (id: string, n: number): string => `${id}_compl${n}`

export const idSemComplemento = (id: string): string => id.replace(/_compl\d+$/, '')
