import { useEffect, useState } from 'react'
import { bancoDeDados, colecaoPorCaminho } from '../../../nuvem/cliente/banco'
import { escutar } from '../../data/leituras/escutar'
import { compararTexto } from '../../data/texto/basico'
import type { Ambiente } from '../../shell/tipos'

interface Ambientes {
  ambientes: Ambiente[] | null
  erro: Error | null
}

/** Todos os ambientes da plataforma, pelo nome; nulo enquanto não chegam. */
export function useAmbientes(): Ambientes {
  const [estado, setEstado] = useState<Ambientes>({ ambientes: null, erro: null })
  useEffect(
    () =>
      escutar(colecaoPorCaminho(bancoDeDados, 'orgs'), {
        next: ({ docs }) => {
          const ambientes = docs.map(doc => ({ ...doc.data<Ambiente>(), id: doc.id }))
          setEstado({ ambientes: ambientes.sort((a, b) => compararTexto(a.nome, b.nome)), erro: null })
        },
        error: erro => setEstado({ ambientes: null, erro }),
      }),
    [],
  )
  return estado
}
