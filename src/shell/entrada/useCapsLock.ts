import { useEffect, useState } from 'react'

/** Se as maiúsculas estão presas, pelo que disse a última tecla. */
export function useCapsLock(): boolean {
  const [preso, setPreso] = useState(false)
  useEffect(() => {
    // O preenchimento automático do navegador manda eventos de tecla que não sabem responder.
    const ouvir = (evento: KeyboardEvent) => {
      if (evento.getModifierState) setPreso(evento.getModifierState('CapsLock'))
    }
    window.addEventListener('keydown', ouvir)
    window.addEventListener('keyup', ouvir)
    return () => {
      window.removeEventListener('keydown', ouvir)
      window.removeEventListener('keyup', ouvir)
    }
  }, [])
  return preso
}
