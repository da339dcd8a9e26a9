/*
 * Holds the recorded progress in state and reads it again on focus, on return to visibility and on
 * storage events. Browsers send storage events to other tabs, so a write made here shows up at the
 * next focus.
 */
import { useEffect, useState } from 'react'
import { lerProgressoDasAulas } from './progressoDasAulas'

/** Uma aula vista noutra aba aparece aqui quando se volta. */
export function useProgressoDasAulas() {
  const [progresso, setProgresso] = useState(() => lerProgressoDasAulas())
  useEffect(() => {
    const reler = () => {
      // visibilitychange also fires on leaving.
      if (document.visibilityState !== 'hidden') setProgresso(lerProgressoDasAulas())
    }
    window.addEventListener('focus', reler)
    window.addEventListener('storage', reler)
    document.addEventListener('visibilitychange', reler)
    return () => {
      window.removeEventListener('focus', reler)
      window.removeEventListener('storage', reler)
      document.removeEventListener('visibilitychange', reler)
    }
  }, [])
  return progresso
}
