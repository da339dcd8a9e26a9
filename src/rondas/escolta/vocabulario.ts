/*
 * Holds the words, groupings and limits that the escort screens share, all of them constants or
 * pure functions. The label tables are typed against the unions in tipos, so a new status, role or
 * event type does not compile until it has an entry here. The sets and lists pick out subsets of
 * those unions, such as what counts as being on the street or as critical.
 */
import type { ChaveDaLiberacao, Escolta, PapelNaEscolta, StatusDaEscolta, TipoDeEventoDeEscolta } from './tipos'

export const ROTULOS_DO_STATUS: Readonly<Record<StatusDaEscolta, string>> = {
  planejada: 'Planejada',
  em_rota: 'Em rota',
  entregue: 'Entregue',
  encerrada: 'Encerrada',
  cancelada: 'Cancelada',
}

/** Da saída ao encerramento: a guarnição está com o material, e responde à central. */
export const NA_RUA: readonly StatusDaEscolta[] = ['em_rota', 'entregue']
/**
 * Takes just the status, so a partial object will do. Both em_rota and entregue give true:
 * delivering the cargo does not end the mission, closing it does.
 */
export const estaNaRua = ({ status }: Pick<Escolta, 'status'>): boolean => NA_RUA.includes(status)

/**
 * The const assertion keeps each tone as a literal type, while satisfies still demands one per
 * status.
 */
export const TOM_DO_STATUS = {
  planejada: 'info',
  em_rota: 'ok',
  entregue: 'aCaminho',
  encerrada: 'neutro',
  cancelada: 'neutro',
} as const satisfies Record<StatusDaEscolta, string>

export const ROTULOS_DO_PAPEL: Readonly<Record<PapelNaEscolta, string>> = {
  chefe: 'Chefe da equipe',
  motorista: 'Motorista',
  vigilante: 'Vigilante',
}

export const ROTULOS_DOS_EVENTOS: Readonly<Record<TipoDeEventoDeEscolta, string>> = {
  criada: 'Missão criada',
  iniciada: 'Missão iniciada',
  ponto: 'Ponto de controle',
  parada: 'Parada',
  ocorrencia: 'Ocorrência',
  estou_bem: 'Estou bem',
  panico: 'Pânico',
  coacao: 'Coação',
  entregue: 'Carga entregue',
  encerrada: 'Missão encerrada',
}

/**
 * Members are checked against the event type, but the set is exposed as strings so that has()
 * accepts an event type not yet narrowed.
 */
export const EVENTOS_CRITICOS: ReadonlySet<string> = new Set<TipoDeEventoDeEscolta>(['panico', 'coacao'])

/** Os que o telefone da guarnição grava; os outros são do servidor. */
export const EVENTOS_DO_TELEFONE = [
  'ponto',
  'parada',
  'ocorrencia',
  'estou_bem',
  'panico',
] as const satisfies readonly TipoDeEventoDeEscolta[]

export const MOTIVOS_DA_PARADA = {
  abastecimento: 'Abastecimento',
  alimentacao: 'Alimentação',
  banheiro: 'Banheiro',
  transito: 'Trânsito parado',
  fiscalizacao: 'Fiscalização ou barreira',
  mecanica: 'Problema na viatura',
  carga: 'Problema com a carga',
  outro: 'Outro motivo',
} as const

/**
 * Accepts any string and gives an empty one for an unknown reason. Object.hasOwn keeps out
 * inherited names: 'toString' would pass an "in" test and return a function.
 */
export const rotuloDaParada = (motivo: string): string =>
  Object.hasOwn(MOTIVOS_DA_PARADA, motivo) ? MOTIVOS_DA_PARADA[motivo as keyof typeof MOTIVOS_DA_PARADA] : ''

export const FOTOS_DA_CAUTELA = { arma: 'Arma', colete: 'Colete', municao: 'Munição' } as const
export type FotoDaCautela = keyof typeof FOTOS_DA_CAUTELA

export const ROTULOS_DOS_DOCUMENTOS: Readonly<Record<ChaveDaLiberacao, string>> = {
  cnv: 'CNV',
  curso: 'curso de escolta',
}

/**
 * Keeps the order it is given: ['cnv', 'curso'] becomes 'CNV e curso de escolta', one key stands
 * alone, and an empty list gives an empty string.
 */
export const documentosPorExtenso = (chaves: readonly ChaveDaLiberacao[]): string =>
  chaves.map(chave => ROTULOS_DOS_DOCUMENTOS[chave]).join(' e ')

export const GUARNICAO_MINIMA = 4
export const CARGAS_MINIMAS = 2
export const MAX_FOTOS_DA_OCORRENCIA = 4
export const MAX_EMAILS_DO_ACOMPANHAMENTO = 10

export const ALERTAS = {
  panico: 'Pânico',
  coacao: 'Coação',
  sem_resposta: 'Sem resposta',
  fora_corredor: 'Fora do corredor',
  ocorrencia: 'Ocorrência',
} as const
export type TipoDeAlerta = keyof typeof ALERTAS

/**
 * Wider than the critical events: sem_resposta is a kind of alert and has no event type of its
 * own.
 */
export const ALERTAS_CRITICOS: ReadonlySet<string> = new Set<TipoDeAlerta>(['panico', 'coacao', 'sem_resposta'])
