/*
 * Keeps the asset label preferences in localStorage and turns the chosen format into sheet
 * measurements. Reading merges what was saved over the defaults and discards unknown fields and
 * contents. The format and its measurements are settled later, in formatoEscolhido, which returns
 * null for a free size out of range.
 */
import { type FormatoDeEtiqueta, MODELOS_DE_ETIQUETA, rolo } from './modelosDeEtiqueta'

export const CAMPOS_DA_ETIQUETA = {
  tipo: 'Tipo',
  modelo: 'Marca e modelo',
  serie: 'Série ou IMEI',
  posto: 'Posto',
  dono: 'De quem é',
  empresa: 'Nome da empresa',
} as const
export type CampoDaEtiqueta = keyof typeof CAMPOS_DA_ETIQUETA

export const CONTEUDOS = { ambos: 'QR e barras', qr: 'Só o QR', barras: 'Só as barras' } as const
export type ConteudoDaEtiqueta = keyof typeof CONTEUDOS

export interface PreferenciasDeEtiqueta {
  campos: CampoDaEtiqueta[]
  conteudo: ConteudoDaEtiqueta
  fraseLivre: string
  /** Um dos formatos, ou "livre", com a largura e a altura digitadas. */
  formato: string
  larguraMm: number
  alturaMm: number
}

const CHAVE = 'almoxarifado.etiquetas-dos-bens'

const DE_SEMPRE: PreferenciasDeEtiqueta = {
  campos: ['tipo', 'modelo', 'serie', 'empresa'],
  conteudo: 'ambos',
  fraseLivre: '',
  formato: 'termica5030',
  larguraMm: 60,
  alturaMm: 40,
}

/**
 * Only own keys count, so a saved "toString" is rejected, which the in operator would accept.
 */
const existe = <T extends object>(tabela: T, chave: unknown): chave is keyof T & string =>
  typeof chave === 'string' && Object.hasOwn(tabela, chave)

export function preferenciasDeEtiqueta(): PreferenciasDeEtiqueta {
  try {
    const guardadas = JSON.parse(localStorage.getItem(CHAVE) ?? '{}') as Partial<PreferenciasDeEtiqueta>
    // Saved values win, and a key absent from the saved object takes its default. With nothing
    // stored, the result is the defaults.
    const todas = { ...DE_SEMPRE, ...guardadas }
    return {
      ...todas,
      campos: todas.campos.filter(campo => existe(CAMPOS_DA_ETIQUETA, campo)),
      conteudo: existe(CONTEUDOS, todas.conteudo) ? todas.conteudo : 'ambos',
      fraseLivre: String(todas.fraseLivre),
    }
  } catch (erro) {
    console.warn('[etiquetas] preferência ilegível', erro)
    // This is the shared default object itself, not a copy, so callers must not change it.
    return DE_SEMPRE
  }
}

export const guardarPreferencias = (preferencias: PreferenciasDeEtiqueta): void =>
  localStorage.setItem(CHAVE, JSON.stringify(preferencias))

export const FORMATO_LIVRE = 'livre'

/**
 * The first entry is the fallback for an unknown id in formatoEscolhido, so reordering the models
 * changes it.
 */
export const FORMATOS_DE_ETIQUETA: readonly { id: string; nome: string; folha: FormatoDeEtiqueta }[] = [
  ...MODELOS_DE_ETIQUETA.map(modelo => ({ id: modelo.id, nome: modelo.nome, folha: modelo })),
  { id: 'termica6040', nome: 'Térmica 60 × 40 mm', folha: rolo(60, 40) },
  { id: 'termica10050', nome: 'Térmica 100 × 50 mm', folha: rolo(100, 50) },
]

/**
 * Both limits are included: 15 and 210 pass, 14.9 does not. NaN fails the comparisons too, so it
 * leads to a null format.
 */
const cabe = (mm: number): boolean => mm >= 15 && mm <= 210

/** Nulo para uma medida que etiqueta nenhuma tem. */
export function formatoEscolhido({ formato, larguraMm, alturaMm }: PreferenciasDeEtiqueta): FormatoDeEtiqueta | null {
  if (formato !== FORMATO_LIVRE)
    return (FORMATOS_DE_ETIQUETA.find(({ id }) => id === formato) ?? FORMATOS_DE_ETIQUETA[0]!).folha
  return cabe(larguraMm) && cabe(alturaMm) ? rolo(larguraMm, alturaMm) : null
}
