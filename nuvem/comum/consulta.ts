import { conferirColecao, segmentosValidos } from './caminhos'
import { ErroDaNuvem } from './erros'
import { caminhoDeCampoValido, conferirDadosCrus, type DadosCrus, ehMapa } from './valores'

export const OPERADORES = [
  '==',
  '!=',
  '<',
  '<=',
  '>',
  '>=',
  'in',
  'not-in',
  'not-between',
  'array-contains',
  'array-contains-any',
] as const
export type Operador = (typeof OPERADORES)[number]

/** O campo que representa o id do documento numa restrição. */
export const CAMPO_ID = '$id'

export type Filtro = [campo: string, operador: Operador, valor: unknown]
export type Ordem = [campo: string, direcao: 'asc' | 'desc']

/** Uma consulta como dado puro: viaja, compara-se por valor e é avaliada igual na página e no servidor. */
export interface ConsultaCrua {
  colecao: string
  filtros: Filtro[]
  ordem: Ordem[]
  limite?: number
  /** Continua depois deste ponto: os valores dos campos da ordem e o id do último documento visto. */
  depoisDe?: { valores: unknown[]; id: string }
}

export interface DocumentoCru {
  id: string
  versao: number
  dados: DadosCrus
}

export const MAXIMO_DE_VALORES = 1_000

export const chaveDaConsulta = (c: ConsultaCrua): string =>
  JSON.stringify([c.colecao, c.filtros, c.ordem, c.limite ?? 0, c.depoisDe ?? null])

const COM_LISTA: ReadonlySet<unknown> = new Set([
  'in',
  'not-in',
  'array-contains-any',
  'not-between',
] satisfies Operador[])

/**
 * Por aqui passa tudo o que uma página pergunta. Cada comparação repete-se em milhares de registros, com o servidor parado para
 * todos: mapas e listas não se comparam, e um caminho tem poucas partes.
 */
export function conferirConsulta(c: unknown): ConsultaCrua {
  const recusar = (porque: string): never => {
    throw new ErroDaNuvem('invalid-argument', `Consulta inválida: ${porque}.`)
  }
  if (!ehMapa(c) || !Array.isArray(c.filtros) || !Array.isArray(c.ordem)) return recusar('forma desconhecida')
  const colecao = conferirColecao(c.colecao)
  const campoOk = (campo: unknown) => typeof campo === 'string' && (campo === CAMPO_ID || caminhoDeCampoValido(campo))
  if (c.filtros.length > 30 || c.ordem.length > 5) return recusar('restrições demais')
  for (const f of c.filtros) {
    if (!Array.isArray(f) || f.length !== 3 || !campoOk(f[0])) return recusar('filtro malformado')
    if (!OPERADORES.includes(f[1])) return recusar('operador desconhecido')
    const emLista = COM_LISTA.has(f[1])
    if (emLista && !Array.isArray(f[2])) return recusar('falta a lista')
    const valores: unknown[] = emLista ? f[2] : [f[2]]
    if (valores.length > MAXIMO_DE_VALORES) return recusar(`mais de ${MAXIMO_DE_VALORES} valores num filtro`)
    if (f[1] === 'not-between' && valores.length !== 2) return recusar('faltam as duas pontas')
    if (valores.some(temPartes)) return recusar('compara com um mapa ou uma lista')
    conferirDadosCrus(valores, false)
  }
  for (const o of c.ordem)
    if (!Array.isArray(o) || !campoOk(o[0]) || (o[1] !== 'asc' && o[1] !== 'desc')) return recusar('ordem malformada')
  if (c.limite !== undefined && !(Number.isSafeInteger(c.limite) && (c.limite as number) > 0)) return recusar('limite')
  if (c.depoisDe !== undefined) {
    const d = c.depoisDe
    if (!ehMapa(d) || !Array.isArray(d.valores) || d.valores.length !== c.ordem.length || typeof d.id !== 'string')
      return recusar('ponto de partida')
    if (!segmentosValidos(d.id) || d.valores.some(temPartes)) return recusar('ponto de partida')
    conferirDadosCrus(d.valores, false)
  }
  return { ...(c as unknown as ConsultaCrua), colecao }
}

/** O valor no caminho com pontos; ausente conta como nulo em toda consulta. */
export function valorNoCampo(doc: Pick<DocumentoCru, 'id' | 'dados'>, campo: string): unknown {
  if (campo === CAMPO_ID) return doc.id
  if (!campo.includes('.')) {
    const valor = doc.dados[campo]
    // "toString" e os outros nomes que todo objeto herda não são campos do documento.
    return valor === undefined || typeof valor === 'function' ? null : valor
  }
  let v: unknown = doc.dados
  for (const parte of campo.split('.')) {
    if (!ehMapa(v) || !Object.hasOwn(v, parte)) return null
    v = v[parte]
  }
  return v ?? null
}

/** São o mesmo campo, ou um está dentro do outro. */
export const camposSeTocam = (a: string, b: string): boolean =>
  a === b || a.startsWith(`${b}.`) || b.startsWith(`${a}.`)

export const ORDEM_DOS_TIPOS = { nulo: 0, boolean: 1, number: 2, instante: 3, string: 4, lista: 5, mapa: 6 } as const
type Tipo = keyof typeof ORDEM_DOS_TIPOS

export function tipoDoValor(v: unknown): Tipo {
  if (v === null || v === undefined) return 'nulo'
  if (Array.isArray(v)) return 'lista'
  if (typeof v === 'object') return '$i' in v ? 'instante' : 'mapa'
  return typeof v as 'boolean' | 'number' | 'string'
}

/** Um mapa ou uma lista, que só se compara por dentro. */
export const temPartes = (v: unknown): boolean => ORDEM_DOS_TIPOS[tipoDoValor(v)] >= ORDEM_DOS_TIPOS.lista

/**
 * A ordem total dos valores crus. Textos comparam por unidade de código, como os bancos com ordenação binária:
 * a ordem alfabética do português é assunto das telas.
 */
export function compararValores(a: unknown, b: unknown): number {
  const ta = tipoDoValor(a)
  const tb = tipoDoValor(b)
  if (ta !== tb) return ORDEM_DOS_TIPOS[ta] - ORDEM_DOS_TIPOS[tb]
  switch (ta) {
    case 'nulo':
      return 0
    case 'instante':
      return (a as { $i: number }).$i - (b as { $i: number }).$i
    case 'lista': {
      const la = a as unknown[]
      const lb = b as unknown[]
      for (let i = 0; i < Math.min(la.length, lb.length); i++) {
        const d = compararValores(la[i], lb[i])
        if (d) return d
      }
      return la.length - lb.length
    }
    case 'mapa': {
      const chaves = (v: unknown) => Object.entries(v as object).sort(([x], [y]) => (x < y ? -1 : 1))
      return compararValores(chaves(a), chaves(b))
    }
    default:
      return (a as string) < (b as string) ? -1 : (a as string) > (b as string) ? 1 : 0
  }
}

export const iguais = (a: unknown, b: unknown): boolean => compararValores(a, b) === 0
const contem = (lista: unknown, v: unknown) => Array.isArray(lista) && lista.some(item => iguais(item, v))

const emOrdem = (mapa: DadosCrus): DadosCrus =>
  Object.fromEntries(Object.entries(mapa).sort(([a], [b]) => (a < b ? -1 : 1)))
/** Iguais em `compararValores`, iguais aqui: uma lista de milhares confere-se com outra sem comparar todos com todos. */
export const chaveDeIgualdade = (v: unknown): unknown =>
  typeof v === 'object' && v !== null ? `\0${JSON.stringify(v, (_, x) => (ehMapa(x) ? emOrdem(x) : x))}` : (v ?? null)

interface Procurados {
  chaves: ReadonlySet<unknown>
  algumTemPartes: boolean
}

const conjuntos = new WeakMap<readonly unknown[], Procurados>()
/** O mesmo, para a lista com os ids de milhares de pessoas que se pergunta a cada documento. */
function estaEntre(valor: unknown, lista: unknown): boolean {
  if (!Array.isArray(lista)) return false
  let procurados = conjuntos.get(lista)
  if (!procurados) {
    procurados = { chaves: new Set(lista.map(chaveDeIgualdade)), algumTemPartes: lista.some(temPartes) }
    conjuntos.set(lista, procurados)
  }
  // A chave de uma trilha com milhares de posições custa mais do que a resposta.
  if (!procurados.algumTemPartes && temPartes(valor)) return false
  return procurados.chaves.has(chaveDeIgualdade(valor))
}
const mesmoTipo = (a: unknown, b: unknown) => tipoDoValor(a) === tipoDoValor(b)

const TESTES: Record<Operador, (doDocumento: unknown, doFiltro: unknown) => boolean> = {
  '==': iguais,
  '!=': (a, b) => !iguais(a, b),
  '<': (a, b) => mesmoTipo(a, b) && compararValores(a, b) < 0,
  '<=': (a, b) => mesmoTipo(a, b) && compararValores(a, b) <= 0,
  '>': (a, b) => mesmoTipo(a, b) && compararValores(a, b) > 0,
  '>=': (a, b) => mesmoTipo(a, b) && compararValores(a, b) >= 0,
  in: (a, lista) => estaEntre(a, lista),
  'not-in': (a, lista) => !estaEntre(a, lista),
  /** Fora de [de, até[, ou sem valor que se compare com eles. */
  'not-between': (a, pontas) => {
    const [de, ate] = pontas as [unknown, unknown]
    return !(TESTES['>='](a, de) && TESTES['<'](a, ate))
  },
  'array-contains': contem,
  'array-contains-any': (a, lista) => Array.isArray(a) && a.some(item => estaEntre(item, lista)),
}

export type Avaliavel = Pick<DocumentoCru, 'id' | 'dados'>

export const passaNosFiltros = (filtros: Filtro[], doc: Avaliavel): boolean =>
  filtros.every(([campo, operador, valor]) => TESTES[operador](valorNoCampo(doc, campo), valor))

/** Compara dois documentos pela ordem da consulta; o id desempata, sempre na direção do último campo. */
export function comparadorDaConsulta({ ordem }: Pick<ConsultaCrua, 'ordem'>): (a: Avaliavel, b: Avaliavel) => number {
  const direcaoFinal = ordem.at(-1)?.[1] === 'desc' ? -1 : 1
  return (a, b) => {
    for (const [campo, direcao] of ordem) {
      const d = compararValores(valorNoCampo(a, campo), valorNoCampo(b, campo))
      if (d) return direcao === 'desc' ? -d : d
    }
    return a.id < b.id ? -direcaoFinal : a.id > b.id ? direcaoFinal : 0
  }
}

/** Se o documento pertence à consulta, sem olhar o limite. */
export function pertence(c: ConsultaCrua, doc: Avaliavel): boolean {
  if (!passaNosFiltros(c.filtros, doc)) return false
  return !c.depoisDe || vemDepois(c, doc)
}

function vemDepois({ ordem, depoisDe }: ConsultaCrua, doc: Avaliavel): boolean {
  const { valores, id } = depoisDe!
  for (const [i, [campo, direcao]] of ordem.entries()) {
    const d = compararValores(valorNoCampo(doc, campo), valores[i])
    if (d) return direcao === 'desc' ? d < 0 : d > 0
  }
  return ordem.at(-1)?.[1] === 'desc' ? doc.id < id : doc.id > id
}

/** A resposta inteira de uma consulta sobre documentos em memória. */
export function responder<D extends Avaliavel>(c: ConsultaCrua, documentos: Iterable<D>): D[] {
  const achados = [...documentos].filter(d => pertence(c, d)).sort(comparadorDaConsulta(c))
  return c.limite ? achados.slice(0, c.limite) : achados
}
