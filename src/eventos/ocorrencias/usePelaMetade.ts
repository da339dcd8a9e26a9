import { type Dispatch, type SetStateAction, useEffect, useState } from 'react'
import { useAuth } from '@/sessao/contexto'

const guardados = new Map<string, unknown>()

/** Como `useState`, e o que ficou escrito pela metade espera quem foi ver outra aba da noite. */
export function usePelaMetade<T>(nome: string, emBranco: T): [T, Dispatch<SetStateAction<T>>] {
  const { ator } = useAuth()
  const chave = `${ator?.uid} ${nome}`
  const [valor, mudar] = useState(() => (guardados.has(chave) ? (guardados.get(chave) as T) : emBranco))
  useEffect(() => void guardados.set(chave, valor), [chave, valor])
  return [valor, mudar]
}
