import { useState } from 'react'

const mesmoRascunho = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** O que se edita e o retrato do que está salvo, para saber o que mudou. */
export function useRascunho<F>(inicial: () => F) {
  const [form, mudar] = useState(inicial)
  const [salvo, setSalvo] = useState(form)
  const difereDoSalvo = (outro: F) => !mesmoRascunho(outro, salvo)
  return {
    form,
    mudar,
    salvo,
    alterado: difereDoSalvo(form),
    difereDoSalvo,
    marcarSalvo: () => setSalvo(form),
    /** Larga o que se digitou e parte deste retrato. */
    recomecar(novo: F) {
      mudar(novo)
      setSalvo(novo)
    },
  }
}
