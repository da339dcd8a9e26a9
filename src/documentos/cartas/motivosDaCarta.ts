/**
 * Holds the fixed reasons, number format and limits of a letter. The ids are what a letter stores;
 * the names are what people read.
 */
export const motivosDaCarta = [
  { id: 'efetivo', nome: 'Efetivo no posto' },
  { id: 'cobertura-ferias', nome: 'Cobertura de férias' },
  { id: 'cobertura-falta', nome: 'Cobertura de falta' },
  { id: 'cobertura-afastamento', nome: 'Cobertura de afastamento' },
  { id: 'reforco', nome: 'Reforço da equipe' },
  { id: 'treinamento', nome: 'Treinamento' },
  { id: 'outro', nome: 'Outro' },
] as const

export type IdDoMotivo = (typeof motivosDaCarta)[number]['id']

/**
 * An id outside the list is shown as it is, rather than left blank.
 */
export const rotuloDoMotivo = (id: string): string => motivosDaCarta.find(motivo => motivo.id === id)?.nome ?? id

/**
 * For 'outro' the typed text replaces the label, even when that text is empty.
 */
export const textoDoMotivo = (motivo: string, motivoOutro: string): string =>
  motivo === 'outro' ? motivoOutro : rotuloDoMotivo(motivo)

/** Como o número sai no papel: "0042". */
export const numeroDaCarta = (numero: number): string => String(numero).padStart(4, '0')

export const MAIOR_NUMERO_INICIAL = 900_000
/**
 * Six digits are wider than the padding in numeroDaCarta, which never cuts: 999999 prints whole.
 */
export const NUMERO_MAXIMO_DA_CARTA = 999_999

export const LIMITES_DA_CARTA = {
  local: 80,
  motivoOutro: 80,
  horario: 60,
  escala: 40,
  funcao: 80,
  documento: 30,
  telefone: 40,
  email: 160,
  endereco: 240,
  nome: 120,
  observacao: 600,
  motivoCancelamento: 300,
} as const
