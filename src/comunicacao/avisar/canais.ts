/*
 * Reads the settings of the communication channels: which of the company's numbers may carry each
 * kind of message, and how people are told about documents about to expire. What is stored may be
 * partial or absent, so the readers fill the gaps with defaults and callers receive complete
 * settings. For the list of numbers, those settings are joined with the state of each connection.
 */
import type { Funcionario } from '@/cadastro/tipos'
import type { TipoDeEnvio } from '@/data/salas/aviso'
import type { ConexaoGuardada } from '../conversas/conexao'
import { finalDoTelefone } from '../conversas/telefone'
import type { EstadoDoConector } from '../escritorio/tipos'
import type { AvisoDeDocumentoVencendo, DocumentoVigiado, NumeroDeWhatsApp } from './tipos'

/** O documento `config/canais`. */
export const DOCUMENTO_DOS_CANAIS = 'canais'

export interface AjusteDoNumero {
  ativo: boolean
  finalidades: TipoDeEnvio[]
}

export type NumeroDaCasa = 'oficial' | 'qr'

export interface CanaisGuardados {
  numeros?: Partial<Record<NumeroDaCasa, Partial<AjusteDoNumero>>>
  docVencendo?: Partial<AvisoDeDocumentoVencendo>
}

/** Na ordem em que se mostram. */
export const FINALIDADES: Readonly<Record<TipoDeEnvio, string>> = {
  critica: 'Códigos e urgências',
  transacional: 'Avisos a uma pessoa',
  massa: 'Mensagens a muitas pessoas',
}
/**
 * Keeps the order in which the keys are written above, so moving an entry there also changes the
 * order here.
 */
export const finalidades = Object.keys(FINALIDADES) as TipoDeEnvio[]

// Mensagem a quem nunca falou com o número do escritório é o que mais o faz ser bloqueado: só com alguém a escolhê-la.
const DE_FABRICA: Record<NumeroDaCasa, AjusteDoNumero> = {
  oficial: { ativo: true, finalidades },
  qr: { ativo: true, finalidades: ['massa'] },
}

/**
 * The stored values win field by field, but a stored `finalidades` replaces the default list
 * whole. If only `ativo: false` was saved for "qr", it still keeps `['massa']`.
 */
const ajusteDoNumero = (canais: CanaisGuardados | null | undefined, numero: NumeroDaCasa): AjusteDoNumero => ({
  ...DE_FABRICA[numero],
  ...canais?.numeros?.[numero],
})

/**
 * Both conditions are needed: an inactive number carries nothing, even if the purpose is listed.
 * With nothing stored, "oficial" carries all three kinds, while "qr" carries "massa" and refuses
 * "critica".
 */
export function numeroLeva(
  canais: CanaisGuardados | null | undefined,
  numero: NumeroDaCasa,
  tipo: TipoDeEnvio,
): boolean {
  const { ativo, finalidades } = ajusteDoNumero(canais, numero)
  return ativo && finalidades.includes(tipo)
}

type Ligacoes = {
  oficial: ConexaoGuardada | null
  qr: EstadoDoConector | null
}

const DO_NUMERO: Record<
  NumeroDaCasa,
  (ligacoes: Ligacoes) => Pick<NumeroDeWhatsApp, 'rotulo' | 'naOrigem' | 'situacao'>
> = {
  // Missing parts are dropped before joining, so the dot appears only between a name and a number
  // that both exist; with neither, the generic label is used.
  oficial: ({ oficial }) => ({
    rotulo: [oficial?.nome, oficial?.numeroExibicao].filter(Boolean).join(' · ') || 'Número oficial',
    naOrigem: !!oficial?.conectado,
    situacao: oficial?.ensaio ? 'Ensaio' : 'Conectado',
  }),
  // Being listed depends on having a number, not on being connected, so an office number that has
  // dropped out stays visible as "Desconectado".
  qr: ({ qr }) => ({
    rotulo: qr?.numeroFinal ? `Escritório · final ${finalDoTelefone(qr.numeroFinal)}` : 'Número do escritório',
    naOrigem: !!qr?.numeroFinal,
    situacao: qr?.estado === 'conectado' ? 'Conectado' : 'Desconectado',
  }),
}

/** Os números que a empresa tem, e os que já teve e deixou ajustados. */
export const numerosDaCasa = (canais: CanaisGuardados | null | undefined, ligacoes: Ligacoes): NumeroDeWhatsApp[] =>
  (['oficial', 'qr'] as const)
    .map(id => ({ id, canal: id, ...DO_NUMERO[id](ligacoes), ...ajusteDoNumero(canais, id) }))
    .filter(({ id, naOrigem }) => naOrigem || canais?.numeros?.[id])

/**
 * `campo` is checked against the fields of `Funcionario`, so renaming one of them there breaks the
 * build here instead of leaving a document unwatched.
 */
export const DOCUMENTOS_VIGIADOS = {
  cnv: { rotulo: 'CNV', campo: 'cnvValidade' },
  reciclagem: { rotulo: 'Curso de atualização', campo: 'reciclagemValidade' },
  aso: { rotulo: 'ASO', campo: 'asoValidade' },
} as const satisfies Record<DocumentoVigiado, { rotulo: string; campo: keyof Funcionario }>

export const documentosVigiados = Object.keys(DOCUMENTOS_VIGIADOS) as DocumentoVigiado[]

/**
 * Accepted as the last valid value; 366 is already discarded.
 */
const MAIOR_ANTECEDENCIA = 365
const ANTECEDENCIA_DE_FABRICA = [30, 15, 7]

/** Cada dia uma vez, do mais distante ao mais próximo. */
export const normalizarAntecedencia = (dias: readonly number[]): number[] =>
  [...new Set(dias)].filter(n => Number.isInteger(n) && n >= 0 && n <= MAIOR_ANTECEDENCIA).sort((a, b) => b - a)

/** "30, 15 e 7": cada número é um aviso. */
export const diasDigitados = (texto: string): number[] => (texto.match(/\d+/g) ?? []).map(Number)

/**
 * Absent settings mean switched off, with the default days and all the documents. Only a missing
 * list of days gets 30, 15 and 7: an empty one stays empty. Stored days are normalised, so `[7,
 * 30, 7, 400]` becomes `[30, 7]`. Documents are filtered from the known list, which fixes their
 * order and ignores unknown names.
 */
export function lerDocVencendo(canais: CanaisGuardados | null | undefined): AvisoDeDocumentoVencendo {
  const { ativo, antecedenciaDias, documentos } = canais?.docVencendo ?? {}
  return {
    ativo: ativo === true,
    antecedenciaDias: antecedenciaDias ? normalizarAntecedencia(antecedenciaDias) : ANTECEDENCIA_DE_FABRICA,
    documentos: documentosVigiados.filter(documento => !documentos || documentos.includes(documento)),
  }
}
