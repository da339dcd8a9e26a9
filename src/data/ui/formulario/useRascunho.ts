import { useState } from 'react'

/** O que se edita e o retrato do que está salvo, para saber se algo mudou. */
export function useRascunho<F>(inicial: () => F) {
  const [form, mudar] = useState(inicial)
  const [salvo, setSalvo] = useState(() => JSON.stringify(form))
  return { form, mudar, alterado: JSON.stringify(form) !== salvo, marcarSalvo: () => setSalvo(JSON.stringify(form)) }
}
