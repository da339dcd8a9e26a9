import { bancoDeDados, colecaoPorCaminho, consulta, onde } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import { escutar } from '@/data/leituras/escutar'
import { useAuth } from '@/sessao/contexto'

interface Lidos<T> {
  /** Nulo enquanto não chegam. */
  registros: T[] | null
  erro: Error | null
}

/** Os registros de uma coleção da plataforma que são dos clientes que esta pessoa atende; `campo` diz de qual é cada um. */
export function useDosAmbientes<T extends { id: string }>(colecao: string, campo: string): Lidos<T> {
  const [estado, setEstado] = useState<Lidos<T>>({ registros: null, erro: null })
  const soAtende = useAuth().ator?.soAtende
  useEffect(() => {
    const todos = colecaoPorCaminho(bancoDeDados, colecao)
    return escutar(soAtende ? consulta(todos, onde(campo, '==', soAtende)) : todos, {
      next: ({ docs }) => setEstado({ registros: docs.map(doc => ({ ...doc.data<T>(), id: doc.id })), erro: null }),
      error: erro => setEstado({ registros: null, erro }),
    })
  }, [colecao, campo, soAtende])
  return estado
}
