/*
 * Searches the help articles and lessons by normalised words, requiring every term to appear
 * somewhere in the item. Articles are then ranked by score, while lessons keep the order they came
 * in.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import type { Artigo, Aula } from './tipos'

/**
 * One-letter words are ignored, so "pagar a conta" searches for "pagar" and "conta".
 */
const termosDe = (texto: string): string[] =>
  normalizarTexto(texto)
    .split(/\s+/)
    .filter(({ length }) => length >= 2)

/**
 * Keyed by the article object, so the text is normalised once; an article changed in place would
 * keep its old text.
 */
const inteiros = new WeakMap<Artigo, string>()

/** Tudo o que o artigo diz, pronto para se procurar nele. */
export function textoDoArtigo(artigo: Artigo): string {
  let texto = inteiros.get(artigo)
  if (texto === undefined) {
    const { titulo, resumo, palavras = [], tarefas, perguntas = [], problemas = [] } = artigo
    texto = normalizarTexto(
      [
        ...[titulo, resumo, ...palavras],
        ...tarefas.flatMap(({ titulo, passos, dica = '' }) => [titulo, ...passos, dica]),
        ...perguntas.flatMap(({ pergunta, resposta }) => [pergunta, resposta]),
        ...problemas.flatMap(({ sintoma, oQueFazer }) => [sintoma, oQueFazer]),
      ].join(' '),
    )
    inteiros.set(artigo, texto)
  }
  return texto
}

const POR_ESTAR_NO_TITULO = 100

export function buscarArtigos(texto: string, artigos: readonly Artigo[]): Artigo[] {
  const termos = termosDe(texto)
  const porTitulo = (a: Artigo, b: Artigo) => compararTexto(a.titulo, b.titulo)
  // The copy protects the caller's array, since sort works in place.
  if (!termos.length) return [...artigos].sort(porTitulo)
  return artigos
    .filter(artigo => termos.every(termo => textoDoArtigo(artigo).includes(termo)))
    .map(artigo => {
      const cabeca = normalizarTexto([artigo.titulo, ...(artigo.palavras ?? [])].join(' '))
      // A term found in the title or keywords and three times in the whole text scores 100 + 3.
      const nota = termos.reduce(
        (soma, termo) =>
          soma + (cabeca.includes(termo) ? POR_ESTAR_NO_TITULO : 0) + textoDoArtigo(artigo).split(termo).length - 1,
        0,
      )
      return { artigo, nota }
    })
    .sort((a, b) => b.nota - a.nota || porTitulo(a.artigo, b.artigo))
    .map(({ artigo }) => artigo)
}

export function buscarAulas(texto: string, aulas: readonly Aula[]): Aula[] {
  const termos = termosDe(texto)
  return aulas.filter(({ titulo, resumo, para, partes }) => {
    const dela = normalizarTexto([titulo, resumo, para, ...partes.map(parte => parte.titulo)].join(' '))
    return termos.every(termo => dela.includes(termo))
  })
}
