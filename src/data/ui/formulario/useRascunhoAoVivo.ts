import { useState } from 'react'

/**
 * Enquanto ninguém mexe, acompanha o que está guardado. Depois, `aoAbrir` é o que se via guardado quando se começou a
 * mexer: com ele, `gravarEdicao` sabe o que é desta pessoa e o que um colega mudou enquanto isso.
 */
export function useRascunhoAoVivo<F>(guardado: F) {
  const [edicao, setEdicao] = useState<{ aoAbrir: F; form: F } | null>(null)
  const { aoAbrir, form } = edicao ?? { aoAbrir: guardado, form: guardado }
  return {
    form,
    aoAbrir,
    alterado: edicao !== null,
    mudar: (mudanca: Partial<F>) => setEdicao({ aoAbrir, form: { ...form, ...mudanca } }),
    descartar: () => setEdicao(null),
  }
}
