import type { Instante } from '@nuvem/comum/valores'
import type { CalendarioDeFaturamento, PreferenciaDeCobranca } from '@/cadastro/clientes/preferencias'
import type { PlanoOperacional } from '@/campo/plano/planoOperacional'
import type { TributoRetido } from '@/data/base/tributosRetidos'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { MarcasDaConciliacao } from '@/data/lancamentos/conciliacao'
import type { CarimboEntreEmpresas } from '@/data/lancamentos/despesa'
import type { Correcao, Restauracao } from '@/data/lancamentos/trilhas'
import type { LinhaPrevista } from '@/escalas/tipos'
import type { CodigoDaSubstituicao, MotivoDaRecusa, QuemNegou, RascunhoDaNota, SituacaoDaNota } from './notas/tipos'
import type { DeducoesDaNota, RegraDeRetencao } from './retencoes/tipos'

/** Um lugar em que o contrato é cumprido. */
export interface EnderecoDoContrato {
  postoId?: string
  postoNome?: string
  /** O serviço fiscal deste lugar, quando não é o do contrato. */
  servicoId?: string | null
  apelido?: string
  logradouro?: string
  numero?: string
  complemento?: string
  bairro?: string
  cidade?: string
  uf?: string
  cep?: string
}

export interface ReajusteDoContrato {
  /** O aniversário a partir do qual vale o valor novo. */
  em: Dia
  indice: string
  percentualPct: number
  deCentavos: number
  paraCentavos: number
  por: string
  /** O contrato guardou o que valia antes dele, como de qualquer outra mudança do valor. */
  guardouOValor?: true
}

export type ReajusteAplicado = Pick<ReajusteDoContrato, 'em' | 'indice' | 'percentualPct' | 'paraCentavos'>

export type ProRata = { dias: number; diasNoMes: number; motivo: 'inicio' | 'fim' }

export interface AditivoDoContrato {
  id: string
  numero: string
  tipo: string
  data: Dia
  descricao: string
  novaVigenciaFim: Dia | null
  valorMensalCentavos: number | null
  aplicouVigencia: boolean
  por: string
  em: string
}

export interface EstruturaDoContrato {
  itens: ItemDeEstrutura[]
  /** O prazo em que as compras se pagam. */
  prazoMeses: number
  investimentoCentavos: number
  /** Do investimento, o que serve depois a outro contrato. */
  investimentoQueVoltaCentavos: number
  custoMensalCentavos: number
  propostaId: string
}

export interface ValorAceitoNoAno {
  ano: number
  mensalCentavos: number
}

/** Coleção `contratos`. */
export interface Contrato {
  id: string
  numero: string
  clienteId: string
  /** A empresa do grupo que o cumpre e fatura. */
  empresaId?: string
  descricao?: string
  status?: 'Ativo' | 'Suspenso' | 'Encerrado'
  valorMensalCentavos?: number
  diaVencimento?: number
  vigenciaInicio?: Dia
  /** Vazio: sem prazo final. */
  vigenciaFim?: Dia | ''
  reajusteIndice?: string
  funcoes?: LinhaPrevista[]
  enderecos?: EnderecoDoContrato[]
  retencoes?: Partial<RegraDeRetencao>
  fiscal?: { servicoId?: string }
  reajustes?: ReajusteDoContrato[]
  aditivos?: AditivoDoContrato[]
  observacao?: string
  apelidoPosto?: string
  material?: { utiliza: boolean; tetoCentavos: number; lista: string }
  planoOperacional?: Partial<PlanoOperacional>
  calendarioFaturamento?: CalendarioDeFaturamento
  cobranca?: Partial<PreferenciaDeCobranca>
  /** Sem `automatico`, a fatura do mês sai sozinha. */
  faturamento?: {
    contatoNome?: string
    email?: string
    observacoes?: string
    automatico?: boolean
    emitirDireto?: boolean
  }
  postosDesvinculados?: string[]
  administracaoPublica?: boolean
  propostaOrigemId?: string
  /** Quem o vendeu, como era ao nascer: o lead pode passar a um colega. */
  vendedorId?: string
  vendedorNome?: string
  /** O que a proposta aceita diz por mês de cada ano; vazio quando todos pagam o mesmo. */
  valoresAceitosPorAno?: ValorAceitoNoAno[]
  /** Os equipamentos que a proposta aceita prometeu. */
  estrutura?: EstruturaDoContrato
  criadoEm?: Instante
}

export interface ItemDeRetencao {
  id: TributoRetido
  rotulo: string
  pct: number
  baseCentavos: number
  valorCentavos: number
  /** Crédito ou antecipação de quem emite; o ISS não é. */
  ehCredito?: boolean
  explicacao?: string
  pela?: 'lei'
  diaDoFato?: Dia
  soCsll?: boolean
  orgaoFederal?: boolean
  codigoDarf?: string
  /** Só no INSS: o que saiu da base. */
  deducoes?: DeducoesDaNota
}

/** O que se retém de um bruto. */
export interface RetencoesDaFatura {
  brutoCentavos: number
  totalRetidoCentavos: number
  liquidoCentavos: number
  creditoInssCentavos: number
  itens: ItemDeRetencao[]
  creditoCompensadoEm?: Dia
  compensacaoDesfeitaEm?: string
  compensacaoDesfeitaPor?: string
  compensacaoDesfeitaMotivo?: string
  /** Na do pagamento. */
  diaDoPagamento?: Dia | null
  motivo?: string
  /** Na informada pelo cliente. */
  por?: string
  em?: string
  origem?: 'baixa' | 'fatura'
  previstoCentavos?: number
}

export type SituacaoDaFatura = 'Prevista' | 'Emitida' | 'Paga' | 'Cancelada'

export interface AtoComMotivo {
  em: string
  por: string
  motivo: string
}

export interface Recebimento {
  em: string
  /** Tudo o que entrou, com os encargos. */
  valorCentavos: number
  encargosCentavos?: number
  forma?: string | null
  contaBancariaId?: string | null
  por?: string
  agrupamentoId?: string
  entreEmpresas?: CarimboEntreEmpresas
  /** O desconto que se deu nesta baixa: desfeita, ele sai com ela. */
  desconto?: { deCentavos: number; paraCentavos: number }
}

export interface NotaDeCredito extends AtoComMotivo {
  id: string
  seq: number
  descricao: string
  /** O mês em que o crédito conta, que pode não ser o da fatura. */
  competencia: Mes
  valorCentavos: number
  cancelada?: AtoComMotivo
}

export interface AchadoDaAuditoria {
  tipo: string
  texto: string
}

export interface LiberacaoDaTriagem {
  achados: string[]
  justificativa: string
  por: string
  porUid: string
  em: string
  /** Quando a alçada pediu outra pessoa. */
  aprovadaPor?: string
}

/** Coleção `faturas`. Todo valor se lê por `fatura/dinheiroDaFatura`. */
export interface Fatura extends MarcasDaConciliacao {
  id: string
  /** Vazio enquanto é só prevista. */
  numero?: string
  numeradaEm?: string
  status: SituacaoDaFatura
  /** A excluída não o tem: fica em `exclusao`, para ela sair das contas do cliente. */
  clienteId: string
  /** Sem ela, vale a do contrato. */
  empresaId?: string
  contratoId?: string
  medicaoId?: string
  postoId?: string
  centroCustoId?: string
  categoriaId?: string
  eventoIds?: string[]
  origem?: string
  /** Uma cobrança a mais no mês, ao lado da principal do contrato. */
  adicional?: boolean
  /** Vale menos do que o mês, e alguém disse que é a fatura dele. */
  cobraOMes?: boolean
  descricao?: string
  /** Interna: o cliente não a recebe. */
  observacao?: string
  competencia?: Mes
  dataEmissao?: Dia
  dataVencimento?: Dia
  vencimentoPor?: { condicao: CalendarioDeFaturamento['condicao']; regra: string; estimado: boolean }
  /** Antes de retenções, desconto e notas de crédito. */
  valorCentavos: number
  /** O valor com que saiu, guardado na primeira correção dele. */
  valorEmitidoCentavos?: number
  proRata?: ProRata
  reajusteAplicado?: ReajusteAplicado
  deducoesInss?: DeducoesDaNota
  retencoes?: RetencoesDaFatura
  retencoesNoPagamento?: RetencoesDaFatura
  retencoesInformadas?: RetencoesDaFatura
  descontoCentavos?: number
  notasCredito?: NotaDeCredito[]
  /** Os meses das notas de crédito: é por eles que o resultado de um mês acha a fatura de outro. */
  mesesComCredito?: Mes[]
  recebimentos?: Recebimento[]
  valorPagoCentavos?: number
  jurosCentavos?: number
  multaCentavos?: number
  dataPagamento?: Dia | null
  ultimoRecebimentoEm?: Dia
  formaPagamento?: string
  contaBancariaId?: string
  quitadaComoPrevista?: boolean
  estornos?: (AtoComMotivo & { valorPagoCentavos: number; dataPagamento: Dia | null })[]
  contestacao?: AtoComMotivo & { valorCentavos: number | null; resolvidaEm?: string; resolvidaPor?: string }
  cancelamento?: AtoComMotivo
  canceladaEm?: string
  canceladaPor?: string
  exclusao?: AtoComMotivo & { porUid: string | null; statusAnterior: string; clienteId?: string | null }
  restauracoes?: Restauracao[]
  correcoes?: Correcao[]
  auditoria?: { emTriagem: boolean; alertaAutomatico?: boolean; achados: string[]; liberacao?: LiberacaoDaTriagem }
  auditoriaConferida?: { em: string; por: string }
  agrupamento?: { id: string; numero: string; pagadorClienteId: string }
  envios?: { em: string; ok: boolean; paraMascarado?: string; erro?: string; porNome?: string }[]
  cobrancas?: { etapa: string; em: string; situacao?: string; canais?: string[]; canaisFalhos?: string[] }[]
  ultimaCobranca?: string
  tentativasCobranca?: number
  anexoUrl?: string
  /** A nota emitida fora do sistema. */
  numeroNotaFiscal?: string
  serieNotaFiscal?: string
  dataNotaFiscal?: Dia
  importacao?: { origem: string; chave: string; em: string }
  numeroParcela?: number
  totalParcelas?: number
}

/** Coleção `notas_fiscais`: uma por tentativa de emissão, sempre escrita pelo servidor. */
export interface NotaFiscalServico extends Omit<RascunhoDaNota, 'tomador'> {
  id: string
  faturaId: string
  empresaId: string
  clienteId: string
  situacao: SituacaoDaNota
  simulada: boolean
  numeroDps: number
  numeroNfse?: string
  chaveAcesso?: string
  criadaEm: string
  dhEmi?: string
  autorizadaEm?: string
  descricao: string
  municipioPrestacaoIbge: string
  tomador: Omit<RascunhoDaNota['tomador'], 'razaoSocial'> & { nome: string }
  motivoRejeicao?: MotivoDaRecusa
  /** Por que a última tentativa ficou sem resposta. */
  ultimaFalha?: string
  /** O que a Sefin observou ao autorizar. */
  alertas?: string[]
  substitui?: string
  substituicao?: { chaveAcesso: string; codigo: CodigoDaSubstituicao; motivo: string }
  cancelamento?: AtoComMotivo & { recusa?: MotivoDaRecusa }
  negadoPor?: QuemNegou
  /** Cada pedido de análise fiscal é um evento a mais na Sefin. */
  analisesNegadas?: number
  /** Muda sempre que o servidor deve voltar a esta nota. */
  chamada?: string
}

/** Um equipamento que vem com o serviço. */
export interface ItemDeEstrutura {
  id?: string
  grupo?: string
  nome: string
  categoriaBem?: string
  alocacao?: 'com-a-equipe' | 'no-posto'
  quantidade: number
  /** "proprio": a empresa já tem, e não custa. */
  modo?: 'comprar' | 'alugar' | 'proprio'
  aquisicaoUnitariaCentavos?: number
  amortizarMeses?: number
  mensalUnitarioCentavos?: number
  manutencaoMensalUnitariaCentavos?: number
  /** Falso: não volta para servir a outro contrato. */
  reaproveitavel?: boolean
  tipoItem?: 'consumo' | 'patrimoniado'
  observacao?: string
}
