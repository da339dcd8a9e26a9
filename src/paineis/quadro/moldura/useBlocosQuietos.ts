/*
 * Watches the panel grid in the DOM and returns, in the order given, the ids whose slot holds no
 * child element.
 */
import { type RefObject, useEffect, useState } from 'react'

const NENHUM: readonly string[] = []

/** Os cartões que não desenharam nada: o sistema olhou, e não há o que dizer deles agora. */
export function useBlocosQuietos(ids: readonly string[], raiz?: RefObject<Element | null>): readonly string[] {
  const [quietos, setQuietos] = useState(NENHUM)
  // A plain string as effect dependency: a new array with the same ids leaves the observer in
  // place.
  const chave = ids.join('\n')
  useEffect(() => {
    const grade = (raiz?.current ?? document).querySelector('[data-grade-do-painel]')
    if (!grade) return setQuietos(NENHUM)
    const conferir = () => {
      const vazios = new Set(
        [...grade.querySelectorAll<HTMLElement>('[data-bloco]')]
          .filter(vaga => !vaga.firstElementChild)
          .map(vaga => vaga.dataset.bloco),
      )
      const agora = chave.split('\n').filter(id => vazios.has(id))
      // Keeping the old array when the ids match avoids a re-render on unrelated mutations.
      setQuietos(antes => (antes.join('\n') === agora.join('\n') ? antes : agora))
    }
    conferir()
    const vigia = new MutationObserver(conferir)
    vigia.observe(grade, { childList: true, subtree: true })
    return () => vigia.disconnect()
  }, [chave, raiz])
  return quietos
}
