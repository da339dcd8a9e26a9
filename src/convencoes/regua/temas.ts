/*
 * Works out which themes a set of clauses covers, either as keys of type Tema or as short readable
 * text. The label tables are the source: the exported key lists come from them through
 * Object.keys, so the order in which labels are written is the order of the results. One shared
 * pass, `tratados`, sorts the clauses into whole clauses, additional fields and guarantee types.
 * `temasDasClausulas` and `resumoDosTemas` both start from it, so the keys and the text agree on
 * what is covered.
 */
import type { AdicionaisDaVersao, Clausulas, TipoDeGarantia } from '../instrumentos'

export type CampoAdicional = keyof AdicionaisDaVersao

export const ROTULOS_DOS_ADICIONAIS: Readonly<Record<CampoAdicional, string>> = {
  noturnoPercentual: 'Adicional noturno',
  horaNoturnaReduzida: 'Hora noturna reduzida',
  horaExtraComumPct: 'Hora extra comum',
  horaExtraDomingoFeriadoPct: 'Hora extra de domingo e feriado',
  divisor12x36: 'Divisor do 12x36',
  feriado12x36: 'Feriado no 12x36',
}

export const CAMPOS_ADICIONAIS = Object.keys(ROTULOS_DOS_ADICIONAIS) as CampoAdicional[]

const GARANTIAS: Readonly<Record<TipoDeGarantia, string>> = {
  'pos-afastamento': 'depois de afastamento',
  'pos-ferias': 'depois das férias',
  'pre-aposentadoria': 'antes da aposentadoria',
  outra: 'de outro tipo',
}

export const TIPOS_DE_GARANTIA = Object.keys(GARANTIAS) as TipoDeGarantia[]

const INTEIROS = {
  beneficioPoliticaId: 'Benefício (VR, VA, VT)',
  bibliotecaConvencaoId: 'Piso (tabela)',
  reajuste: 'Reajuste salarial',
}

/** Os temas que são uma cláusula inteira. */
export const TEMAS_INTEIROS = Object.keys(INTEIROS) as (keyof typeof INTEIROS)[]

export type Tema = keyof typeof INTEIROS | `adicionais.${CampoAdicional}` | `estabilidades.${TipoDeGarantia}`

/**
 * Object.fromEntries loses the literal keys, hence the cast. The composed keys must match the Tema
 * template: `estabilidades.pos-ferias` gets 'Garantia depois das férias'.
 */
export const ROTULOS_DOS_TEMAS = {
  ...INTEIROS,
  ...Object.fromEntries(CAMPOS_ADICIONAIS.map(campo => [`adicionais.${campo}`, ROTULOS_DOS_ADICIONAIS[campo]])),
  ...Object.fromEntries(TIPOS_DE_GARANTIA.map(tipo => [`estabilidades.${tipo}`, `Garantia ${GARANTIAS[tipo]}`])),
} as Readonly<Record<Tema, string>>

/** Falso e zero são valores. */
export const temValor = (valor: unknown): boolean => valor !== undefined && valor !== null && valor !== ''

type Talvez = Clausulas | null | undefined

/**
 * A reajuste is judged by its percentual, so 0 still counts as present. The other two are texts,
 * and one made of blanks trims down to empty and counts as absent.
 */
const trataDe = (clausulas: Talvez, tema: keyof typeof INTEIROS): boolean =>
  temValor(tema === 'reajuste' ? clausulas?.reajuste?.percentual : clausulas?.[tema]?.trim())

export const garantiasDoTipo = (clausulas: Talvez, tipo: TipoDeGarantia) =>
  (clausulas?.estabilidades ?? []).filter(garantia => garantia.tipo === tipo)

const tratados = (clausulas: Talvez) => ({
  inteiros: TEMAS_INTEIROS.filter(tema => trataDe(clausulas, tema)),
  campos: CAMPOS_ADICIONAIS.filter(campo => temValor(clausulas?.adicionais?.[campo])),
  tipos: TIPOS_DE_GARANTIA.filter(tipo => garantiasDoTipo(clausulas, tipo).length),
})

export function temasDasClausulas(clausulas: Talvez): Tema[] {
  const { inteiros, campos, tipos } = tratados(clausulas)
  return [
    ...inteiros,
    ...campos.map(campo => `adicionais.${campo}` as const),
    ...tipos.map(tipo => `estabilidades.${tipo}` as const),
  ]
}

export function resumoDosTemas(clausulas: Talvez): string[] {
  const { inteiros, campos, tipos } = tratados(clausulas)
  // An empty group returns [], which the final flat() removes, so no heading appears without
  // items. Lower case applies to the labels and not to the group name: 'Adicionais: adicional
  // noturno, feriado no 12x36'.
  const grupo = (nome: string, rotulos: string[]) =>
    rotulos.length ? `${nome}: ${rotulos.join(', ').toLowerCase()}` : []
  return [
    inteiros.map(tema => INTEIROS[tema]),
    grupo(
      'Adicionais',
      campos.map(campo => ROTULOS_DOS_ADICIONAIS[campo]),
    ),
    grupo(
      'Garantias',
      tipos.map(tipo => GARANTIAS[tipo]),
    ),
  ].flat()
}
