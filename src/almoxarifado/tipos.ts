import type { Dia } from '@/data/calendario/dias'
import type { ProvaDoMomento, RegrasDaEntrega } from './tiposDoMaterial'

export type TipoDePosse = 'posto' | 'pessoa' | 'almoxarifado' | 'terceiro'
export type EstadoDoAtivo = 'em-uso' | 'disponivel' | 'manutencao' | 'transito' | 'extraviado' | 'baixado'
export type PropriedadeDoBem = 'empresa' | 'cliente' | 'locado'
export type CondicaoDoBem = 'novo' | 'bom' | 'regular' | 'ruim' | 'quebrado'
export type MotivoDaBaixa = 'perda' | 'roubo' | 'dano' | 'obsoleto' | 'venda' | 'doacao' | 'devolvido' | 'outro'
export type SetorDoBem = 'seguranca' | 'ti' | 'facilities' | 'frota' | 'escritorio'

/** Coleção `ativos`: um bem com etiqueta. Quem o tem e em que estado sai dos eventos dele, no servidor. */
export interface Ativo {
  id: string
  patrimonio: string
  categoria: string
  natureza?: 'contrato' | 'unico'
  marca?: string
  modelo?: string
  serie?: string
  imei?: string
  codigoAntigo?: string
  numeroLinha?: string
  operadora?: string
  dataAquisicao?: Dia | ''
  valorAquisicaoCentavos?: number
  notaFiscal?: string
  fornecedor?: string
  garantiaAte?: Dia | ''
  seguradora?: string
  apolice?: string
  seguroAte?: Dia | ''
  seguroValorCentavos?: number
  localDetalhado?: string
  /** Ausente vale o mesmo que "empresa". */
  propriedade?: PropriedadeDoBem
  clienteProprietarioId?: string | null
  locador?: string
  criticidade?: 'A' | 'B' | 'C'
  preventivaCadaDias?: number | null
  observacoes?: string
  especificacoes?: Record<string, string>
  /** O do posto em que o bem entrou; depois, o do posto de que ele é. */
  clienteId?: string | null
  capaAnexoId?: string | null
  capaUrl?: string
  fidelidadeAte?: Dia
  etiquetaImpressaEm?: string
  criadoEm?: unknown
  atualizadoEm?: unknown

  /** Daqui em diante é o servidor que escreve, dos eventos e dos anexos. */
  derivadoEm?: string | null
  estado?: EstadoDoAtivo
  posseTipo?: TipoDePosse | null
  posseId?: string | null
  posseNome?: string
  /** O posto de que o bem é, também enquanto uma pessoa ou a assistência o tem. */
  postoBaseId?: string | null
  postoBaseNome?: string
  vistoEm?: string | null
  movidoEm?: string | null
  termoAssinado?: boolean
  condicao?: string
  custoManutencaoCentavos?: number
  preventivaEm?: string | null
  baixadoEm?: string | null
  baixaMotivo?: string
  anexosTipos?: TipoDeAnexo[]
  demo?: boolean
}

export type TipoDeEventoDoAtivo =
  | 'entrada'
  | 'entrega'
  | 'devolucao'
  | 'transferencia'
  | 'manutencao-envio'
  | 'manutencao-retorno'
  | 'contagem'
  | 'ocorrencia'
  | 'baixa'
  | 'reativacao'
  | 'estorno'

export interface LugarDoBem {
  tipo: TipoDePosse
  id: string | null
  nome: string
}

/** Coleção `ativos_eventos`: só se acrescenta; um engano se desfaz com um "estorno". */
export interface EventoDoAtivo extends ProvaDoMomento {
  id: string
  ativoId: string
  patrimonio: string
  tipo: TipoDeEventoDoAtivo
  quando: string
  registradoPorUid: string
  registradoPorNome: string
  origem: LugarDoBem | null
  destino: LugarDoBem | null
  condicaoDepois: string | null
  motivo: string | null
  observacao: string | null
  valorCentavos?: number
  retroativo?: true
  assinaturaDataUrl?: string
  /** O servidor escreve: o que a pessoa declarou ao assinar a entrega. */
  termoTexto?: string
  estornaEventoId?: string
  loteId?: string
  clienteId: string | null
}

export type TipoDeAnexo = 'foto' | 'nota' | 'manual' | 'laudo' | 'apolice' | 'outro'

/** Coleção `patrimonio_anexos`. */
export interface AnexoDoBem {
  id: string
  ativoId: string
  tipo: TipoDeAnexo
  nome: string
  url: string
  caminho: string
  tamanho: number
  contentType: string
  miniaturaUrl?: string
  miniaturaCaminho?: string
  compartilhado?: true
  enviadoEm: string
  enviadoPorUid: string
  enviadoPorNome: string
  clienteId?: string | null
}

/** Coleção `patrimonio_os`: uma ida de um bem à assistência. */
export interface OrdemDeManutencao {
  id: string
  ativoId: string
  patrimonio: string
  categoria: string
  fornecedor: string
  defeito: string
  prazo: Dia | null
  orcamentoCentavos: number
  numeroFornecedor: string
  situacao: 'aberta' | 'concluida' | 'cancelada'
  abertaEm: string
  abertaPorUid: string
  abertaPorNome: string
  eventoEnvioId: string
  clienteId: string | null
  concluidaEm?: string
  concluidaPorNome?: string
  eventoRetornoId?: string
  /** A baixa do bem, que a cancelou; estornada, a ordem continua. */
  eventoBaixaId?: string
  cobradoCentavos?: number
}

export interface AssistenciaTecnica {
  nome: string
  telefone?: string
  cnpj?: string
}

/** Coleção `ativos_faltas`: até quando alguém promete repor o que falta num posto. */
export interface PromessaDeFalta {
  id: string
  postoId: string
  categoria: string
  chave?: string
  quantidade: number
  motivo: string
  detalhe: string | null
  prazo: Dia
  situacao: string
  porNome?: string
  adiamentos?: number
  renovadaDe?: string
}

export interface ItemEsperadoDaAuditoria {
  ativoId: string
  patrimonio: string
  categoria: string
  marca: string
  modelo: string
  serie: string
  presencaEsperada: boolean
  explicacao?: string
  vistoEm: string | null
}

export interface LeituraDaAuditoria {
  ativoId: string | null
  patrimonio?: string
  codigo?: string
  situacao: 'confere' | 'outro-lugar' | 'baixado' | 'desconhecido'
  quando: string
  onde?: string
}

/** Coleção `patrimonio_auditorias`. */
export interface AuditoriaDePosto {
  id: string
  /** "almoxarifado" para o almoxarifado central. */
  postoId: string
  postoNome: string
  clienteId: string | null
  abertaEm: string
  abertaPorUid: string
  abertaPorNome: string
  esperados: ItemEsperadoDaAuditoria[]
  leituras: LeituraDaAuditoria[]
  fechadaEm: string | null
  fechadaPorUid?: string
  fechadaPorNome?: string
  observacao?: string
}

export type DestinoNoPapel =
  'recolher' | 'devolver-cliente' | 'devolver-locador' | 'com-pessoas' | 'em-terceiros' | 'custodia'

/** O bem como estava quando o papel saiu: o papel reimpresso diz o mesmo. */
export interface ItemDoPapel {
  ativoId: string
  patrimonio: string
  categoria: string
  marca: string | null
  modelo: string | null
  serie: string | null
  propriedade: PropriedadeDoBem
  condicao: string | null
  estado: EstadoDoAtivo | null
  onde: string
  destino: DestinoNoPapel
  valorCentavos: number
}

/** Coleção `patrimonio_papeis`. */
export interface PapelDeDesmobilizacao {
  id: string
  tipo: 'custodia' | 'desmobilizacao'
  codigo: string
  postoId: string
  postoNome: string
  clienteId: string | null
  clienteNome: string | null
  /** A do grupo que servia o posto quando o papel saiu: o contrato pode passar a outra, e com data de antes. */
  empresaId?: string
  itens: ItemDoPapel[]
  totalItens: number
  totalEmpresaCentavos: number
  totalClienteCentavos: number
  totalLocadoCentavos: number
  baseValor: 'aquisicao'
  emitidoEm: string
  emitidoPorUid: string
  emitidoPorNome: string
  versao: number
  substituiId: string | null
  situacao: 'emitido' | 'recusado' | 'cancelado'
  /** Quando se combinou recolher, e por quem: a reimpressão diz o mesmo. */
  dataPrevista?: Dia
  responsavel?: string
  recusaMotivo?: string
  recusaDetalhe?: string
  recusaPresentes?: string
  recusaComunicadoPor?: string
  recusaEm?: string
  recusaPorNome?: string
}

export interface CampoDoTipo {
  chave: string
  rotulo: string
  tipo: 'lista' | 'booleano' | 'data' | 'numero' | 'dinheiro' | 'texto'
  unidade?: string
  obrigatorio?: boolean
  dica?: string
  opcoes?: string[]
  /** A data é um vencimento, com o rótulo de `venceRotulo`. */
  vence?: boolean
  venceRotulo?: string
  /** O campo de `Ativo` que guarda o valor, em vez de `especificacoes`. */
  campoNativo?: keyof Ativo
}

export interface TipoDeBem {
  nome: string
  /** Só para agrupar a lista; um tipo que a empresa acrescentou pode não ter. */
  setor?: SetorDoBem
  /** Não sai do posto, nem com quem trabalha nele. */
  ficaNoPosto?: true
  sinonimos?: string[]
  campos: CampoDoTipo[]
}

/** O documento `config/patrimonio`. */
export interface ConfigDoPatrimonio extends RegrasDaEntrega {
  /** O que declara quem recebe um bem; sem ele, vale o da casa. */
  termoTexto?: string
  assistencias?: AssistenciaTecnica[]
  tipos?: string[]
  tiposExtras?: TipoDeBem[]
  /** Pelo nome normalizado do tipo; "*" vale para todos. */
  camposExtras?: Record<string, CampoDoTipo[]>
  consumo?: string[]
}
