import type { Instante } from '@nuvem/comum/valores'
import type { ParteId } from './regras/partesDoVeiculo'

export type TipoDeVistoria = 'Retirada' | 'Devolução' | 'Mensal'
export type SituacaoDaVistoria = 'Pendente' | 'Aprovada' | 'Reprovada'

export interface PessoaDaFrota {
  uid: string
  nome: string
}

export interface Motorista extends PessoaDaFrota {
  /** Só no telefone do posto, cuja conta é de todos: a ficha de quem disse que era, ou vazia. */
  funcionarioId?: string
}

export interface Ponto {
  lat: number
  lng: number
}

/** No referencial do carro, em metros: a frente é +x, o alto é +y e a esquerda é −z. */
export type PontoNoCarro = [x: number, y: number, z: number]

export interface ParteDaVistoria {
  situacao: 'ok' | 'avaria'
  /** Os tipos de avaria desta parte; vazia quando está "ok". */
  avarias: string[]
  observacao: string
  fotos: string[]
  ponto?: PontoNoCarro
}

export interface RespostaDaVistoria {
  situacao: 'ok' | 'problema'
  observacao: string
}

export interface PerguntaDaVistoria {
  id: string
  texto: string
}

/** Deixa a próxima vistoria do carro gravar um km menor, ou um salto. */
export interface LiberacaoDeKm extends Pick<CorrecaoDeKm, 'porUid' | 'porNome' | 'motivo'> {
  em: Instante | string
}

export interface CorrecaoDeKm {
  de: number
  para: number
  motivo: string
  porUid: string
  porNome: string
  em: Instante | string
}

/** Onde o carro foi pego ou deixado. */
export interface EntregaDoVeiculo {
  modo: 'base' | 'pessoa'
  uid: string
  nome: string
  lugar: string
}

export type TipoDeFinalidade = 'posto' | 'escolta' | 'setor' | 'rota' | 'outro'

/** Para que se retira o carro. Cada tipo só guarda os campos dele. */
export interface FinalidadeDoUso {
  tipo: TipoDeFinalidade
  rotaNome: string
  execId: string
  escoltaId: string
  codigo: string
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
  texto: string
}

export type Limpeza = 'limpo' | 'sujo'

/** A vistoria enquanto se preenche. */
export interface FormularioDeVistoria {
  tipo: TipoDeVistoria
  placa: string
  modelo: string
  veiculoId: string
  km: number | null
  combustivelPct: number | null
  limpezaInterna: Limpeza | null
  limpezaExterna: Limpeza | null
  itensDoVeiculo: Record<string, 'ok' | 'falta'>
  partes: Record<string, ParteDaVistoria>
  observacoes: string
  modeloId: string
  modeloNome: string
  partesPrevistas: string[]
  itensPrevistos: string[]
  perguntas: PerguntaDaVistoria[]
  respostas: Record<string, RespostaDaVistoria>
  liberacaoKm: LiberacaoDeKm | null
  entrega: EntregaDoVeiculo | null
  fotoPainel: string | null
  fotoPainelOrigem: 'camera' | 'arquivo' | null
  fotoPainelHash: string | null
  finalidade: FinalidadeDoUso | null
}

/** Escrita por um leitor de fora; aqui só se mostra. */
export interface LeituraDoPainel {
  ehPainel: boolean
  kmLegivel: boolean
  km: number | null
  confianca: 'alta' | 'media' | 'baixa'
  oQueAparece: string
  modelo: string
  em: string
}

/** Uma vistoria, como `lerVistoria` a devolve. */
export interface Vistoria extends Omit<FormularioDeVistoria, 'liberacaoKm'> {
  id: string
  /** O formato de registro de hoje. */
  modelo2: boolean
  veiculo: string
  liberacaoKm: LiberacaoDeKm | null
  leituraDoPainel: LeituraDoPainel | null
  leituraDoPainelPulada: string
  motoristaUid: string
  motoristaNome: string
  /** Como em `Motorista`. */
  funcionarioId?: string
  em: string
  geo: Ponto | null
  aprovacaoGeo: Ponto | null
  /** As imagens moram em `frota_assinaturas`; aqui só se sabe que existem. */
  assinadaPeloMotorista: boolean
  assinadaPeloAprovador: boolean
  assinaturaGuardada: boolean
  status: SituacaoDaVistoria
  aprovadorUid: string | null
  aprovadorNome: string | null
  aprovadaEm: string | null
  motivoReprovacao: string
  itensAntigos: { nome: string; ok: boolean }[]
  retiradaId: string | null
  devolucaoId: string | null
  foraDeOrdem: 'devolucao-sem-retirada' | 'retirada-com-carro-em-uso' | null
  retiradaAbertaId: string | null
  confirmacaoPropria: boolean
  conferenciaAutomatica: boolean
  /** O que estava errado numa vistoria que chegou depois, sem sinal, e entrou assim mesmo. */
  paraConferir: string[]
  kmOriginal: number | null
  correcoesKm: { de: number | null; para: number; motivo: string; porNome: string; em: string }[]
  /** O motorista e o da outra metade do uso: são eles que leem a vistoria. */
  participantes: string[]
  /** O que se sabia do carro quando ela chegou; nulo na primeira dele. */
  comparadaCom: VistoriaAnterior | null
  /** O km do carro antes dela, para voltar se for recusada: na primeira do carro, é o do cadastro. */
  kmAntes: number | null
}

/** Coleção `vistorias`: `lerVistoria` faz dela uma `Vistoria`. */
export interface VistoriaGuardada
  extends Omit<Vistoria, 'modelo2' | 'limpezaInterna' | 'limpezaExterna' | 'itensAntigos'> {
  modeloVistoria: number
  limpeza: { interna: Limpeza | null; externa: Limpeza | null }
  /** Do formato de antes. */
  itens?: Vistoria['itensAntigos']
}

/** Coleção `frota_assinaturas`, com o id da vistoria ou do abastecimento, e gravada junto com ele. */
export interface AssinaturasDaFrota {
  id: string
  veiculoId: string
  participantes: string[]
  motorista?: string
  aprovador?: string
}

/** Com o que uma vistoria se compara: das partes, só as que tinham avaria. */
export interface VistoriaAnterior
  extends Pick<
    Vistoria,
    | 'id'
    | 'tipo'
    | 'em'
    | 'motoristaNome'
    | 'km'
    | 'combustivelPct'
    | 'limpezaInterna'
    | 'limpezaExterna'
    | 'itensDoVeiculo'
    | 'partes'
  > {}

/**
 * Coleção `frota_estados`, com o id do carro: o que se sabe dele antes da próxima vistoria. A última pode ser de outro
 * motorista, que este não lê, e pode ter conferido menos partes.
 */
export interface EstadoConhecidoDoVeiculo {
  id: string
  anterior: VistoriaAnterior
  /** Quando cada parte foi conferida pela última vez: uma vistoria que chega tarde não desfaz as de depois. */
  conferidasEm: Record<string, string>
}

export const TIPOS_DE_VEICULO = { carro: 'Carro', utilitario: 'Utilitário', van: 'Van', moto: 'Motocicleta' } as const
export type TipoDeVeiculo = keyof typeof TIPOS_DE_VEICULO

export const TIPOS_DE_DOCUMENTO = { licenciamento: 'Licenciamento', ipva: 'IPVA', seguro: 'Seguro' } as const
export type TipoDeDocumento = keyof typeof TIPOS_DE_DOCUMENTO
export const tiposDeDocumentacaoDoCarro = Object.keys(TIPOS_DE_DOCUMENTO) as TipoDeDocumento[]

export const SERVICOS_PROGRAMADOS = {
  oleo: 'Troca de óleo',
  revisao: 'Revisão',
  pneus: 'Pneus',
  freios: 'Freios',
  correia: 'Correia dentada',
  bateria: 'Bateria',
} as const
export type ServicoProgramado = keyof typeof SERVICOS_PROGRAMADOS

export const COMBUSTIVEIS = {
  gasolina: 'Gasolina',
  etanol: 'Etanol',
  diesel: 'Diesel',
  gnv: 'GNV',
  eletrico: 'Elétrico',
} as const
export type Combustivel = keyof typeof COMBUSTIVEIS

export interface DocumentacaoDoVeiculo {
  renavam: string
  chassi: string
  documentos: Partial<Record<TipoDeDocumento, { vence: string; obs: string }>>
  seguradora: string
  apolice: string
  programados: Partial<
    Record<
      ServicoProgramado,
      { cadaKm: number | null; cadaMeses: number | null; ultimoKm: number | null; ultimoEm: string }
    >
  >
}

export interface ConsumoPrevisto {
  porCombustivel: Partial<Record<Combustivel, { cidade: number | null; estrada: number | null }>>
  fonte: string
  fonteUrl: string
  cidadePct: number
}

export interface AlocacaoDoVeiculo {
  postoId: string
  postoNome: string
  clienteId: string
  clienteNome: string
  contratoId: string
  contratoNumero: string
  contratoPor: 'posto' | 'cliente' | ''
  desde: string
  porNome: string
}

export interface ResumoDaVistoria {
  id: string
  em: string
  tipo: string
  km: number
  motoristaNome: string
  motoristaUid: string
  /** Como em `Motorista`. */
  funcionarioId?: string
}

/** Um carro, como `lerVeiculo` o devolve. */
export interface Veiculo {
  id: string
  placa: string
  modelo: string
  cor: string
  ano: number | null
  tipo: TipoDeVeiculo
  empresaId: string
  postoId: string
  alocacao: AlocacaoDoVeiculo | null
  situacao: 'ativo' | 'inativo'
  modeloVistoriaId: string
  desenhoId: string
  recebedoresUids: string[]
  recebedores: PessoaDaFrota[]
  ultimaMensal: ResumoDaVistoria | null
  manutencao: { abertas: number; avisos: number; desde: string; motivo: string }
  documentacao: DocumentacaoDoVeiculo
  categoriaCnh: string
  responsaveisMensalUids: string[]
  responsaveisMensal: PessoaDaFrota[]
  criadoEm: Instante | string | null
  kmAtual: number
  /** Quando se leu o km de agora; vazio no que veio do cadastro. */
  kmAtualEm: string
  ultimaVistoria: ResumoDaVistoria | null
  liberacaoKm: LiberacaoDeKm | null
  historicoKm: CorrecaoDeKm[]
  observacoes: string
  marca: string
  combustivel: string
  tanqueLitros: number | null
  centroCustoId: string
  consumoPrevisto: ConsumoPrevisto
}

/** Coleção `veiculos`: `lerVeiculo` faz dela um `Veiculo`. */
export interface VeiculoGuardado extends Omit<Veiculo, 'documentacao'>, DocumentacaoDoVeiculo {
  /** A placa e o modelo. */
  nome: string
}

export interface ModeloDeVistoria {
  id: string
  nome: string
  descricao: string
  partes: string[]
  itens: string[]
  perguntas: PerguntaDaVistoria[]
  partesJaOk: boolean
  itensJaOk: boolean
  ativo: boolean
}

/** Documento `config/frota`, como `lerConfigDaFrota` o devolve. */
export interface ConfigDaFrota {
  recebedoresUids: string[]
  recebedores: PessoaDaFrota[]
  modelos: ModeloDeVistoria[]
  toleranciaConsumoPct: number
  mensal: {
    intervaloDias: number
    avisoAntesDias: number
    responsaveisUids: string[]
    responsaveis: PessoaDaFrota[]
  }
  vencimentos: { dias: number; km: number }
  modeloPadraoId: string
}

/** Coleção `frota_condutores`, com o uid da pessoa. */
export interface CnhDoCondutor {
  id: string
  nome: string
  numero: string
  categorias: string
  validade: string
  liberacao: { porUid: string; porNome: string; motivo: string; ate: string; em: string } | null
  atualizadoPorUid: string
  atualizadoPorNome: string
  atualizadoEm: string
}

/** Coleção `frota_multas`. */
export interface MultaDeTransito {
  id: string
  veiculoId: string
  placa: string
  auto: string
  orgao: string
  infracaoEm: string
  local: string
  enquadramento: string
  valorCentavos: number | null
  pontos: number | null
  recebidaEm: string
  prazoIndicacao: string
  condutor: { uid: string; nome: string; origem: 'uso' | 'manual'; usoId: string } | null
  situacao: 'a-indicar' | 'indicada' | 'nao-indicar' | 'cancelada' | 'recorrida' | 'paga'
  indicadaEm: string
  indicadaPorNome: string
  motivo: string
  criadoPorUid: string
  criadoPorNome: string
  criadoEm: string
}

/** Coleção `frota_manutencoes`. */
export interface ManutencaoFrota {
  id: string
  veiculoId: string
  placa: string
  status: 'aviso' | 'aberta' | 'concluida' | 'cancelada'
  origem: 'frota' | 'aviso'
  categoria: string
  categoriaNome: string
  descricao: string
  podeRodar: boolean | null
  fotos: string[]
  km: number | null
  abertaEm: string
  criadoPorUid: string
  criadoPorNome: string
  preventiva: boolean
  oficina: string
  servico: string
  custoCentavos: number | null
  kmSaida: number | null
  enviadaEm: string
  enviadaPorNome: string
  concluidaEm: string
  concluidaPorUid: string
  concluidaPorNome: string
  motivoCancelamento: string
  /** As partes avariadas que a abriram; com a baixa, as que se consertaram. */
  partes: ParteId[]
}

export const PAGAMENTOS_DO_ABASTECIMENTO = {
  empresa: 'A empresa pagou',
  cartao: 'Cartão de combustível',
  proprio: 'Paguei do meu bolso',
} as const
export type PagamentoDoAbastecimento = keyof typeof PAGAMENTOS_DO_ABASTECIMENTO

/** Coleção `abastecimentos`. */
export interface Abastecimento {
  id: string
  veiculoId: string
  placa: string
  em: string
  data: string
  km: number | null
  litros: number | null
  valorCentavos: number | null
  combustivel: Combustivel
  tanqueCheio: boolean
  fornecedor: string
  motoristaUid: string
  motoristaNome: string
  /** Como em `Motorista`. */
  funcionarioId?: string
  criadoPorUid: string
  criadoPorNome: string
  cupom: string | null
  fotoPainel: string | null
  fotoPainelOrigem: 'camera' | 'arquivo' | null
  fotoPainelHash: string | null
  /** A imagem mora em `frota_assinaturas`; aqui só se sabe que existe. */
  assinado: boolean
  geo: (Ponto & { precisao: number | null }) | null
  pagamento: PagamentoDoAbastecimento
  despesaCampoId: string | null
  /** O servidor o mantém: o pedido é do financeiro, e nem todos o leem. */
  pedidoDeReembolso: PedidoDeReembolso | null
  /** Quem registrou e quem dirigia: são eles que o leem. */
  participantes: string[]
}

export interface PedidoDeReembolso {
  situacao: 'pendente' | 'aprovada' | 'recusada' | 'cancelada'
  motivoRecusa: string | null
  reembolso: {
    pago: boolean
    em: string | null
    por: string | null
    forma: string | null
    /** A conta a pagar foi cancelada, ou apagada: nada mais se deve por ele. */
    cancelado?: boolean
  } | null
}

export type EstadoDoUso = 'baixa-dada' | 'baixa-recusada' | 'aguardando-baixa' | 'em-uso' | 'sem-devolucao'

/** Uma retirada com a devolução que a fecha. */
export interface UsoDoVeiculo {
  id: string
  veiculoId: string
  placa: string
  modelo: string
  retirada: Vistoria | null
  devolucao: Vistoria | null
  /** A retirada desta devolução existe, mas não veio na lista. */
  retiradaForaDaLista: boolean
  estado: EstadoDoUso
  ultimoEm: string
  minutos: number | null
  kmRodado: number | null
}
