import { cortarTexto } from '../montagem/campos'
import { limparTexto } from '../montagem/textoDoCampo'
import { type ElementoXml, elementoXml } from '../montagem/xml'

/** O que alguém digitou, limpo e cortado no limite do leiaute; vazio, o elemento não vai. */
export const elementoDeTexto = (nome: string, texto: unknown, limite: number): ElementoXml =>
  elementoXml(nome, cortarTexto(limparTexto(texto), limite) || null)
