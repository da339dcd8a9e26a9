/*
 * Keeps the open questions outside React, as a small store that can be read and listened to.
 * Opening appends an entry, answering removes it and resolves its promise, and both go through
 * mudar, which swaps the list and tells the listeners.
 */
import type { ReactNode } from 'react'

interface Pergunta {
  id: number
  conteudo: ReactNode
  recusar: () => void
}

/**
 * Replaced, never changed in place: useSyncExternalStore notices a change only by a new reference.
 */
let abertas: readonly Pergunta[] = []
let ultimoId = 0
const ouvintes = new Set<() => void>()

function mudar(novas: readonly Pergunta[]) {
  abertas = novas
  for (const avisar of ouvintes) avisar()
}

export const perguntasAbertas = () => abertas

export const ouvirPerguntas = (avisar: () => void) => {
  ouvintes.add(avisar)
  return () => void ouvintes.delete(avisar)
}

export const abrirPergunta = <Resposta>(
  naoResponder: Resposta,
  desenhar: (responder: (resposta: Resposta) => void) => ReactNode,
): Promise<Resposta> =>
  new Promise(resolver => {
    const id = ++ultimoId
    const responder = (resposta: Resposta) => {
      mudar(abertas.filter(pergunta => pergunta.id !== id))
      resolver(resposta)
    }
    mudar([...abertas, { id, conteudo: desenhar(responder), recusar: () => responder(naoResponder) }])
  })

/** Quem mudou de tela já não vê a que a pergunta se referia: a resposta é não. */
export function recusarPerguntas(): void {
  // Each refusal replaces the list, but the loop keeps walking the array it started with, so no
  // question is skipped.
  for (const { recusar } of abertas) recusar()
}
