import { useState } from 'react'

/** O que se edita e o retrato do que está salvo, para saber o que mudou. */
export function useRascunho<F>(inicial: () => F) {
  const [form, mudar] = useState(inicial)
  const [salvo, setSalvo] = useState(form)
  const alterado = JSON.stringify(form) !== JSON.stringify(salvo)
  return { form, mudar, salvo, alterado, marcarSalvo: () => setSalvo(form) }
}
