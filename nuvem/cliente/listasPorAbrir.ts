import type { DocumentoCru } from '../comum/consulta'
import { type DadosCrus, decodificar } from '../comum/valores'

/** A lista de um documento, à parte do texto dele: é o que pesa, e quase ninguém a lê. */
export type ListaPorAbrir = [doc: number, campo: string, texto: string]

const COMPRIDA = 16

/** Os dados que têm uma destas. */
const comListas = new WeakSet<object>()

const ehComprida = (valor: unknown): valor is unknown[] => Array.isArray(valor) && valor.length >= COMPRIDA

export function separarListas(docs: readonly DocumentoCru[]): [curtos: DocumentoCru[], listas: ListaPorAbrir[]] {
  const listas: ListaPorAbrir[] = []
  const curtos = docs.map((doc, i) => {
    const compridas = Object.entries(doc.dados).filter(([, valor]) => ehComprida(valor))
    if (!compridas.length) return doc
    for (const [campo, valor] of compridas) listas.push([i, campo, JSON.stringify(valor)])
    return { ...doc, dados: { ...doc.dados, ...Object.fromEntries(compridas.map(([campo]) => [campo, null])) } }
  })
  return [curtos, listas]
}

/** Quem lê o campo recebe a lista, como se nunca tivesse estado à parte. */
export function juntarListas(docs: readonly DocumentoCru[], listas: readonly ListaPorAbrir[]): void {
  for (const [i, campo, texto] of listas) {
    const { dados } = docs[i]!
    let aberta: unknown[] | undefined
    const get = () => {
      aberta ??= decodificar<unknown[]>(JSON.parse(texto))
      return aberta
    }
    Object.defineProperty(dados, campo, { get, enumerable: true })
    comListas.add(dados)
  }
}

/** `{ ...dados, id }`, sem abrir lista nenhuma. */
export function copiarComId(dados: DadosCrus, id: string): { id: string } {
  if (!comListas.has(dados)) return { ...dados, id }
  return Object.defineProperties({ id }, { ...Object.getOwnPropertyDescriptors(dados), id: {} })
}
