import { palavras } from './basico'

export const MINIMO_DA_JUSTIFICATIVA = 12

/** Um motivo que alguém escreveu de fato: "urgente" e "aaa aaa aaa aaa" não passam. */
export function justificativaValida(texto: unknown): boolean {
  const escrito = typeof texto === 'string' ? texto.trim() : ''
  return (
    escrito.length >= MINIMO_DA_JUSTIFICATIVA &&
    palavras(escrito).filter(palavra => /\p{L}{3}/u.test(palavra)).length >= 2 &&
    new Set(escrito.toLowerCase().replace(/\s/g, '')).size >= 5
  )
}
