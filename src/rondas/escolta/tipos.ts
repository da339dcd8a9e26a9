/**
 * Describes the records that the escort code stores and exchanges: the mission, the events its
 * crew sends and the alerts kept by the server. The mission carries its stops, crew, vehicles,
 * route and last position, while events and alerts are separate records that point back to it
 * through escoltaId. In the time fields the server code tests, an empty string means that it has
 * not happened yet. There is no runtime code here, so stored data takes these shapes only after
 * being normalized elsewhere.
 */
export type StatusDaEscolta = 'planejada' | 'em_rota' | 'entregue' | 'encerrada' | 'cancelada'
export type PapelNaEscolta = 'chefe' | 'motorista' | 'vigilante'

export interface LugarDaEscolta {
  nome: string
  endereco: string
  lat: number | null
  lng: number | null
}

export interface PontoDaEscolta extends LugarDaEscolta {
  id: string
  previstoMin: number | null
  raioM: number
}

export interface ViaturaDaEscolta {
  veiculoId: string
  placa: string
  nome: string
}

export interface TripulanteDaEscolta {
  /** O login no telefone; vazio quando a pessoa não tem um. */
  uid: string
  funcionarioId: string
  nome: string
  veiculoId: string
  papel: PapelNaEscolta
  armaId: string
  armaDesc: string
  coleteId: string
  coleteDesc: string
}

export interface CautelaDaEscolta {
  armaId: string
  armaDesc: string
  coleteId: string
  coleteDesc: string
  cargas: number
  em: string
  fotos: { arma: string; colete: string; municao: string }
  pessoa: string
  integra: boolean | null
  avaria: string
}

export interface BaixaDaEscolta {
  por: 'cliente' | 'empresa'
  nome: string
  documento: string
  assinaturaPng: string
  em: string
  observacao: string
  relatorioEnviado: boolean
}

export type ChaveDaLiberacao = 'cnv' | 'curso'

export interface LiberacaoDaEscolta {
  funcionarioId: string
  nome: string
  /**
   * A key listed here lifts a pending matter only if that matter is itself marked as releasable;
   * the others still block the person.
   */
  chaves: ChaveDaLiberacao[]
  porUid: string
  porNome: string
  em: string
  justificativa: string
  assinaturaPng: string
  versaoDoTermo: string
  termo: string
  /**
   * Shown as a deadline only when it is a valid ISO day; otherwise the release text leaves the
   * deadline out.
   */
  lancarAte: string
}

export interface GuarnicaoReduzida {
  porUid: string
  porNome: string
  em: string
  justificativa: string
  assinaturaPng: string
  versaoDoTermo: string
  termo: string
  resumo: string
}

/** Coleção `escoltas`. */
export interface Escolta {
  id: string
  codigo: string
  status: StatusDaEscolta
  clienteId: string
  clienteNome: string
  carga: { descricao: string; nota: string; apolice: string }
  origem: LugarDaEscolta
  destino: LugarDaEscolta
  pontos: PontoDaEscolta[]
  saidaPrevista: string
  ufAutorizada: string
  interestadual: boolean
  avisoInterestadualEm: string
  /**
   * Points are latitude first, the reverse of GeoJSON. Distance and duration are null when the
   * routes service does not give them.
   */
  rota: {
    pontos: [lat: number, lng: number][]
    distanciaM: number | null
    duracaoS: number | null
    fonte: 'google' | 'reta' | ''
  }
  config: { corredorM: number }
  viaturas: ViaturaDaEscolta[]
  equipe: TripulanteDaEscolta[]
  /**
   * Flat list of logins, used to send the proof-of-life question to the crew's phones.
   */
  equipeUids: string[]
  /** Por login de cada tripulante. */
  cautelaSaida: Record<string, CautelaDaEscolta>
  cautelaVolta: Record<string, CautelaDaEscolta>
  /** Por veículo. */
  vistorias: Record<string, { retiradaId: string; devolucaoId: string }>
  /**
   * Ids taken from pontos. The event trigger adds to the list without repeating an id.
   */
  pontosCumpridos: string[]
  /**
   * Here em is the server's time for the reading when there is one, and lidaEm is the phone's own.
   * The value of foraCorredor from the previous reading matters: leaving the corridor opens an
   * alert only when it goes from false to true during em_rota.
   */
  ultimaPosicao: {
    uid: string
    lat: number
    lng: number
    em: string
    lidaEm: string
    precisaoM: number
    distRotaM: number | null
    foraCorredor: boolean
  } | null
  /**
   * A filled pendenteDesde means a question is waiting for answers until pendenteAte; when it is
   * empty, proximaEm says when to ask next.
   */
  provaVida: { proximaEm: string; pendenteDesde: string; pendenteAte: string; contagem: number }
  alertasAbertos: number
  recebedor: { nome: string; documento: string; foto: string; assinaturaPng: string; em: string } | null
  criadaEm: string
  criadaPorNome: string
  iniciadaEm: string
  iniciadaPorNome: string
  entregueEm: string
  encerradaEm: string
  canceladaEm: string
  motivoCancelamento: string
  observacoes: string
  baixaPeloCliente: boolean
  /** A contra-senha fica no servidor. */
  temContraSenha: boolean
  baixa: BaixaDaEscolta | null
  liberacoes: LiberacaoDaEscolta[]
  guarnicaoReduzida: GuarnicaoReduzida | null
  avisarClienteNosPontos: boolean
  confirmacaoFacial: boolean
  fotoDoRostoNoRelatorio: boolean
  rostosNoInicio: { funcionarioId: string; nome: string; em: string; distancia: number; foto: string }[]
}

/**
 * On creation, panico, coacao and ocorrencia open an alert, while ponto and estou_bem may update
 * the mission. A type added here does nothing on the server until the event trigger accepts it.
 */
export type TipoDeEventoDeEscolta =
  | 'criada'
  | 'iniciada'
  | 'ponto'
  | 'parada'
  | 'ocorrencia'
  | 'estou_bem'
  | 'panico'
  | 'coacao'
  | 'entregue'
  | 'encerrada'

/** Coleção `escoltas_eventos`. */
export interface EventoDeEscolta {
  id: string
  escoltaId: string
  tipo: TipoDeEventoDeEscolta
  uid: string
  nome: string
  /** O relógio do telefone; `criadoEm` é o do servidor. */
  em: string
  lat: number | null
  lng: number | null
  precisaoM: number | null
  /**
   * Has an effect only in a ponto event, and only if it matches the id of a point on the mission.
   */
  pontoId: string
  motivo: string
  texto: string
  fotos: string[]
  criadoEm: unknown
}

/** Coleção `escoltas_alertas`, do servidor. */
export interface AlertaDeEscolta {
  id: string
  escoltaId: string
  /**
   * Wider than the event types, because alerts are also born without an event, such as
   * sem_resposta and fora_corredor.
   */
  tipo: string
  texto: string
  abertoEm: string
  assumidoEm: string
  assumidoPorNome: string
  encerradoEm: string
  encerradoPorNome: string
  motivo: string
  tempoRespostaS: number | null
  /**
   * Goes from 1 to 2 when nobody takes on or closes the alert within five minutes.
   */
  nivel: 1 | 2
}
