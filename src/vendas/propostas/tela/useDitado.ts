/*
 * Turns speech into text through the browser's speech recognition, when it has one. The hook
 * starts and stops one listener at a time, hands finished phrases to aoDitar and messages to
 * aoFalhar, and tells the caller whether dictation exists and is running. The two exported helpers
 * are pure: one joins dictated text to notes, the other words an error.
 */
import { useEffect, useRef, useState } from 'react'

interface ResultadoDoDitado {
  isFinal: boolean
  0: { transcript: string }
}

interface Reconhecedor {
  lang: string
  continuous: boolean
  interimResults: boolean
  onresult: ((evento: { resultIndex: number; results: ArrayLike<ResultadoDoDitado> }) => void) | null
  onerror: ((evento: { error: string }) => void) | null
  onend: (() => void) | null
  start: () => void
  stop: () => void
}

type JanelaQueOuve = Partial<Record<'SpeechRecognition' | 'webkitSpeechRecognition', new () => Reconhecedor>>

/** Acrescenta o que se ditou ao que já estava escrito, com um espaço entre os dois. */
export function juntarDitado(notas: string, ditado: string): string {
  const dito = ditado.trim()
  if (!dito) return notas
  // Notes that are empty or already end in a space or line break get no extra space: 'Portaria'
  // and ' torre B ' give 'Portaria torre B'.
  return notas && !/\s$/.test(notas) ? `${notas} ${dito}` : notas + dito
}

/**
 * Silence and a stopped session are ordinary ends, so they give an empty message and aoFalhar is
 * not called for them.
 */
const CALADO: readonly string[] = ['no-speech', 'aborted']

export const recadoDoDitado = (codigo: string): string =>
  CALADO.includes(codigo) ? '' : `O ditado parou (${codigo}). Pode digitar, ou tentar de novo.`

interface ComoOuvir {
  aoDitar: (texto: string) => void
  aoFalhar: (recado: string) => void
}

/** O microfone do navegador, onde ele existe. */
export function useDitado({ aoDitar, aoFalhar }: ComoOuvir) {
  const ouvinte = useRef<Reconhecedor | null>(null)
  const [ouvindo, setOuvindo] = useState(false)
  const janela = window as JanelaQueOuve
  const Reconhecimento = janela.SpeechRecognition ?? janela.webkitSpeechRecognition
  // Stops listening on unmount. The ref is read at that moment, so it reaches the latest listener,
  // not the one from the first render.
  useEffect(() => () => ouvinte.current?.stop(), [])

  function alternar() {
    if (!Reconhecimento) return
    if (ouvindo) {
      // ouvindo stays true until onend arrives, since a last phrase may still be delivered after
      // stop.
      ouvinte.current?.stop()
      return
    }
    // Clears the message from an earlier attempt before trying again.
    aoFalhar('')
    try {
      const novo = new Reconhecimento()
      novo.lang = 'pt-BR'
      novo.continuous = true
      novo.interimResults = false
      novo.onresult = ({ resultIndex, results }) => {
        // In continuous mode results keeps earlier phrases, so reading starts at resultIndex: with
        // 3 results and index 2, only the third is sent and nothing is written twice.
        const finais = Array.from(results)
          .slice(resultIndex)
          .filter(({ isFinal }) => isFinal)
        aoDitar(finais.map(resultado => resultado[0].transcript).join(''))
      }
      novo.onend = () => setOuvindo(false)
      novo.onerror = ({ error }) => {
        setOuvindo(false)
        const recado = recadoDoDitado(error)
        if (recado) aoFalhar(recado)
      }
      // start can throw; the catch then reports it, and neither the ref nor ouvindo has been
      // changed.
      novo.start()
      ouvinte.current = novo
      setOuvindo(true)
    } catch (erro) {
      aoFalhar(`Não consegui ligar o microfone: ${(erro as Error).message || 'erro desconhecido'}.`)
    }
  }
  return { ouve: !!Reconhecimento, ouvindo, alternar }
}
