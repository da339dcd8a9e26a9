import { bancoDeDados, colecaoPorCaminho, consulta, idDoDocumento, onde } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { compararTexto } from '@/data/texto/basico'
import { useAuth } from '@/sessao/contexto'
import type { Ambiente } from '@/sessao/tipos'

interface Ambientes {
  ambientes: Ambiente[] | null
  erro: Error | null
}

/** Os ambientes que esta pessoa atende, pelo nome; nulo enquanto não chegam. */
export function useAmbientes(): Ambientes {
  const [estado, setEstado] = useState<Ambientes>({ ambientes: null, erro: null })
  const soAtende = useAuth().ator?.soAtende
  useEffect(() => {
    const todos = colecaoPorCaminho(bancoDeDados, 'orgs')
    return escutar(soAtende ? consulta(todos, onde(idDoDocumento(), '==', soAtende)) : todos, {
      next: ({ docs }) => {
        const ambientes = docs.map(doc => ({ ...doc.data<Ambiente>(), id: doc.id }))
        setEstado({ ambientes: ambientes.sort((a, b) => compararTexto(a.nome, b.nome)), erro: null })
      },
      error: erro => setEstado({ ambientes: null, erro }),
    })
  }, [soAtende])
  return estado
}
