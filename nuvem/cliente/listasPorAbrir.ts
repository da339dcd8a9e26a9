import { deflateSync, inflateSync, strFromU8, strToU8 } from 'fflate'
import type { DocumentoCru } from '../comum/consulta'
import { type DadosCrus, decodificar } from '../comum/valores'

/**
 * As listas compridas de alguns documentos, à parte deles: são quase todo o peso de milhares de registros, e só se leem as
 * de poucos. Comprimidas, porque trazer o texto do disco custa à página mais do que o abrir.
 */
export interface ListasPorAbrir {
  /** Pela ordem em que estão, e quantos bytes tem cada uma. */
  onde: [doc: number, campo: string, porEscrito: number, comprimida: number][]
  comprimidas: Uint8Array
  soma: number
}

const COMPRIDA = 16

interface ListaGuardada {
  porEscrito: number
  comprimida: Uint8Array
}

/** As que já se comprimiram uma vez, pelos dados a que pertencem: um documento que mudou tem outros. */
const comListas = new WeakMap<object, Map<string, ListaGuardada>>()

const ehComprida = (valor: unknown): boolean => Array.isArray(valor) && valor.length >= COMPRIDA

function comprimir(lista: unknown): ListaGuardada {
  const escrita = strToU8(JSON.stringify(lista))
  return { porEscrito: escrita.length, comprimida: deflateSync(escrita) }
}

function listasDe(dados: DadosCrus): Map<string, ListaGuardada> | undefined {
  const conhecidas = comListas.get(dados)
  if (conhecidas) return conhecidas
  const compridas = Object.keys(dados).filter(campo => ehComprida(dados[campo]))
  if (!compridas.length) return undefined
  const listas = new Map(compridas.map(campo => [campo, comprimir(dados[campo])]))
  comListas.set(dados, listas)
  return listas
}

function juntarBytes(partes: readonly Uint8Array[]): Uint8Array {
  const juntos = new Uint8Array(partes.reduce((soma, { length }) => soma + length, 0))
  let fim = 0
  for (const parte of partes) {
    juntos.set(parte, fim)
    fim += parte.length
  }
  return juntos
}

/** Uma lista estragada só se descobriria quando uma tela a abrisse, e já não havia a quem a pedir de novo. */
function somaDeConferir(bytes: Uint8Array): number {
  let soma = bytes.length
  for (let i = 0; i < bytes.length; i++) soma = (Math.imul(soma, 31) + bytes[i]!) | 0
  return soma
}

export function separarListas(docs: readonly DocumentoCru[]): [curtos: DocumentoCru[], listas: ListasPorAbrir | null] {
  const onde: ListasPorAbrir['onde'] = []
  const partes: Uint8Array[] = []
  const curtos = docs.map((doc, i) => {
    const listas = listasDe(doc.dados)
    if (!listas) return doc
    const dados: DadosCrus = {}
    for (const campo of Object.keys(doc.dados)) dados[campo] = listas.has(campo) ? null : doc.dados[campo]
    for (const [campo, { porEscrito, comprimida }] of listas) {
      onde.push([i, campo, porEscrito, comprimida.length])
      partes.push(comprimida)
    }
    return { ...doc, dados }
  })
  if (!partes.length) return [curtos, null]
  const comprimidas = juntarBytes(partes)
  return [curtos, { onde, comprimidas, soma: somaDeConferir(comprimidas) }]
}

function abrir(comprimida: Uint8Array, porEscrito: number): unknown[] {
  return decodificar(JSON.parse(strFromU8(inflateSync(comprimida, { out: new Uint8Array(porEscrito) }))))
}

/** Quem lê o campo recebe a lista, como se nunca tivesse estado à parte. Falha se alguma não for a que se guardou. */
export function juntarListas(docs: readonly DocumentoCru[], { onde, comprimidas, soma }: ListasPorAbrir): void {
  if (somaDeConferir(comprimidas) !== soma) throw new Error('A cópia do aparelho tem listas estragadas.')
  let fim = 0
  for (const [i, campo, porEscrito, tamanho] of onde) {
    const { dados } = docs[i]!
    const comprimida = comprimidas.subarray(fim, fim + tamanho)
    fim += tamanho
    let aberta: unknown[] | undefined
    const get = () => {
      aberta ??= abrir(comprimida, porEscrito)
      return aberta
    }
    Object.defineProperty(dados, campo, { get, enumerable: true })
    const dela = comListas.get(dados) ?? new Map<string, ListaGuardada>()
    comListas.set(dados, dela.set(campo, { porEscrito, comprimida }))
  }
}

/** O mesmo que `{ ...dados, id }`, sem abrir lista nenhuma. */
export function copiarComId(dados: DadosCrus, id: string): { id: string } {
  const listas = comListas.get(dados)
  if (!listas) return { ...dados, id }
  const copia: DadosCrus = {}
  for (const campo of Object.keys(dados)) {
    const get = listas.has(campo) && Object.getOwnPropertyDescriptor(dados, campo)!.get
    if (!get) copia[campo] = dados[campo]
    else {
      const set = (value: unknown) => Object.defineProperty(copia, campo, { value, writable: true })
      Object.defineProperty(copia, campo, { get, set, enumerable: true, configurable: true })
    }
  }
  return Object.assign(copia, { id })
}

/** Quantas letras teriam os dados por escrito, sem abrir lista nenhuma. */
export function tamanhoPorEscrito(dados: DadosCrus): number {
  const listas = comListas.get(dados)
  if (!listas) return JSON.stringify(dados).length
  const outros = Object.keys(dados).filter(campo => !listas.has(campo))
  const semElas = JSON.stringify(Object.fromEntries(outros.map(campo => [campo, dados[campo]]))).length
  return [...listas.values()].reduce((soma, { porEscrito }) => soma + porEscrito, semElas)
}
