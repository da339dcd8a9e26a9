import { useEffect, useEffectEvent } from 'react'

export const temVoz = (): boolean => 'speechSynthesis' in window

/** A voz do próprio aparelho lê o texto; ao acabar, a aula segue. */
export function useNarracao(texto: string, falando: boolean, aoAcabar: () => void): void {
  const acabar = useEffectEvent(aoAcabar)
  useEffect(() => {
    if (!falando || !temVoz()) return
    const fala = new SpeechSynthesisUtterance(texto.replaceAll('"', ''))
    fala.lang = 'pt-BR'
    let vale = true
    fala.onend = () => vale && acabar()
    speechSynthesis.speak(fala)
    return () => {
      vale = false
      speechSynthesis.cancel()
    }
  }, [texto, falando])
}
