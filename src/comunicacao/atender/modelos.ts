/*
 * Turns the platform's loose template descriptions into a fixed shape, selects those a person can
 * send by hand, and fills in and checks their numbered variables. `lerModelo` does the normalising
 * that the selection relies on, and `contarVariaveis` supplies the count by which the typed values
 * are later checked. The functions are pure and share just the patterns and labels declared here.
 */
import { compararTexto } from '@/data/texto/basico'

/**
 * Everything is optional because this mirrors outside data; `lerModelo` supplies the defaults.
 */
interface ComponenteDoModelo {
  type?: string
  text?: string
  format?: string
  buttons?: { type?: string; text?: string; url?: string }[]
}

/** Um modelo como a plataforma o descreve. */
export interface ModeloDaConta {
  name?: string
  language?: string
  status?: string
  category?: string
  components?: ComponenteDoModelo[]
}

/**
 * Here `status` and `categoria` are in capitals and absent texts are empty strings, so readers
 * need no further checks.
 */
export interface ModeloDeMensagem {
  nome: string
  idioma: string
  status: string
  categoria: string
  corpo: string
  cabecalho: string
  rodape: string
  botoes: string[]
  /** O maior número entre {{1}}, {{2}}… */
  variaveis: number
  aprovado: boolean
  /** Um botão cujo endereço só o sistema sabe completar. */
  linkDoSistema: boolean
}

/**
 * The `g` flag is required by `matchAll` and makes `replace` reach all the gaps.
 */
const VARIAVEL = /\{\{\s*(\d+)\s*\}\}/g

/**
 * Takes the highest number, not the number of gaps: `{{1}} e {{3}}` gives 3, and a repeated
 * `{{1}}` still gives 1. The leading 0 covers a text without variables, where `Math.max` would
 * return `-Infinity`.
 */
export const contarVariaveis = (corpo: string): number =>
  Math.max(0, ...[...corpo.matchAll(VARIAVEL)].map(([, numero]) => Number(numero)))

const maiusculas = (texto: string | undefined): string => String(texto ?? '').toUpperCase()

/**
 * Components are found by type, whatever their order or letter case. A header without a format
 * counts as text, while a media header yields an empty `cabecalho`. `variaveis` counts the body
 * alone.
 */
export function lerModelo({ name, language, status, category, components = [] }: ModeloDaConta): ModeloDeMensagem {
  const componente = (tipo: string) => components.find(({ type }) => maiusculas(type) === tipo)
  const cabecalho = componente('HEADER')
  const botoes = componente('BUTTONS')?.buttons ?? []
  const corpo = componente('BODY')?.text ?? ''
  return {
    nome: name ?? '',
    idioma: language ?? '',
    status: maiusculas(status),
    categoria: maiusculas(category),
    corpo,
    cabecalho: cabecalho && maiusculas(cabecalho.format || 'TEXT') === 'TEXT' ? (cabecalho.text ?? '') : '',
    rodape: componente('FOOTER')?.text ?? '',
    botoes: botoes.flatMap(({ text }) => text || []),
    variaveis: contarVariaveis(corpo),
    aprovado: maiusculas(status) === 'APPROVED',
    linkDoSistema: botoes.some(({ type, url }) => maiusculas(type) === 'URL' && contarVariaveis(url ?? '') > 0),
  }
}

/**
 * No `g` flag here: with it, `test` would remember its position between calls and could miss
 * matches.
 */
const TEM_CHAVES = /\{\{/
const COM_NOME = /\{\{\s*[a-z_]/i

/** O que uma pessoa não tem como preencher: uma imagem no alto, variáveis no alto ou com nome em vez de número. */
const pedeMaisDoQueTexto = ({ components = [] }: ModeloDaConta): boolean =>
  components.some(({ type, format, text = '' }) =>
    maiusculas(type) === 'HEADER'
      ? maiusculas(format || 'TEXT') !== 'TEXT' || TEM_CHAVES.test(text)
      : COM_NOME.test(text),
  )

/** Os que alguém pode escolher e mandar. */
export const modelosParaEnvio = (daConta: readonly ModeloDaConta[]): ModeloDeMensagem[] =>
  daConta
    .filter(modelo => !pedeMaisDoQueTexto(modelo))
    .map(lerModelo)
    .filter(({ aprovado, nome, linkDoSistema }) => aprovado && nome && !linkDoSistema)
    .sort((a, b) => compararTexto(a.nome, b.nome) || compararTexto(a.idioma, b.idioma))

/**
 * Gap numbers start at 1 and the array at 0. A blank value leaves its gap visible: `Olá, {{1}}!
 * {{2}}` with `['Ana', ' ']` gives `Olá, Ana! {{2}}`.
 */
export const preencherModelo = (texto: string, valores: readonly string[]): string =>
  texto.replace(VARIAVEL, (lacuna, numero) =>
    valores[Number(numero) - 1]?.trim() ? valores[Number(numero) - 1]! : lacuna,
  )

export type VariaveisConferidas = { ok: true; params: string[] } | { ok: false; params: string[]; motivo: string }

/**
 * Yields exactly `variaveis` trimmed values, ignoring extras and padding absences. With 3
 * variables and `['Ana', ' ']`, `params` is `['Ana', '', '']` and the reason names `{{2}}, {{3}}`.
 */
export function conferirVariaveis(
  { variaveis }: Pick<ModeloDeMensagem, 'variaveis'>,
  digitados: readonly string[],
): VariaveisConferidas {
  const params = Array.from({ length: variaveis }, (_, i) => (digitados[i] ?? '').trim())
  const faltam = params.flatMap((valor, i) => (valor ? [] : `{{${i + 1}}}`))
  if (!faltam.length) return { ok: true, params }
  const quais = faltam.length > 1 ? 'Faltam preencher as variáveis' : 'Falta preencher a variável'
  return { ok: false, params, motivo: `${quais} ${faltam.join(', ')} deste modelo.` }
}

const CATEGORIAS: Readonly<Record<string, string>> = {
  UTILITY: 'utilidade',
  MARKETING: 'marketing',
  AUTHENTICATION: 'autenticação',
}
/**
 * An unlisted category is shown in lower case rather than hidden.
 */
export const rotuloDaCategoria = (categoria: string): string => CATEGORIAS[categoria] ?? categoria.toLowerCase()
