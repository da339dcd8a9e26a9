import { useState } from 'react'

const CHAVE = 'tarvo.secoesDoMenu'

type Escolhas = Readonly<Record<string, boolean>>

function lerEscolhas(): Escolhas {
  try {
    return JSON.parse(localStorage.getItem(CHAVE) ?? '{}')
  } catch {
    return {}
  }
}

/** As seções que a pessoa abriu ou fechou por si; as outras seguem o que o menu achar melhor. */
export function useSecoesAbertas(): [Escolhas, (id: string, aberta: boolean) => void] {
  const [escolhas, setEscolhas] = useState(lerEscolhas)
  return [
    escolhas,
    (id, aberta) => {
      const novas = { ...escolhas, [id]: aberta }
      setEscolhas(novas)
      try {
        localStorage.setItem(CHAVE, JSON.stringify(novas))
      } catch {
        // Sem onde guardar, vale até fechar a página.
      }
    },
  ]
}
