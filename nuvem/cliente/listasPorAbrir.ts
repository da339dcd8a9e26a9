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
  return [curtos, partes.length ? { onde, comprimidas: juntarBytes(partes) } : null]
}

function abrir(comprimida: Uint8Array, porEscrito: number): unknown[] {
  return decodificar(JSON.parse(strFromU8(inflateSync(comprimida, { out: new Uint8Array(porEscrito) }))))
}

/** Quem lê o campo recebe a lista, como se nunca tivesse estado à parte. */
export function juntarListas(docs: readonly DocumentoCru[], { onde, comprimidas }: ListasPorAbrir): void {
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
  if (!comListas.has(dados)) return { ...dados, id }
  const { id: _, ...campos } = Object.getOwnPropertyDescriptors(dados)
  return Object.defineProperties({ id }, campos)
}

/** Quantas letras teriam os dados por escrito, sem abrir lista nenhuma. */
export function tamanhoPorEscrito(dados: DadosCrus): number {
  const listas = comListas.get(dados)
  if (!listas) return JSON.stringify(dados).length
  const outros = Object.keys(dados).filter(campo => !listas.has(campo))
  const semElas = JSON.stringify(Object.fromEntries(outros.map(campo => [campo, dados[campo]]))).length
  return [...listas.values()].reduce((soma, { porEscrito }) => soma + porEscrito, semElas)
}
