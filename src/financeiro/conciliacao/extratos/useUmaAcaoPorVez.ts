/*
 * Runs one async action at a time and exposes the key of the running one; a call made meanwhile
 * resolves to undefined and its action is not run.
 */
import { useCallback, useRef, useState } from 'react'
import type { ExtratoEmTrabalho } from './trabalho'

export function useUmaAcaoPorVez(): Pick<ExtratoEmTrabalho, 'ocupado' | 'executar'> {
  const [ocupado, setOcupado] = useState<string | null>(null)
  // O segundo clique chega antes de a tela saber do primeiro.
  const emCurso = useRef(false)
  const executar = useCallback(async <R>(chave: string, acao: () => Promise<R>) => {
    if (emCurso.current) return
    emCurso.current = true
    setOcupado(chave)
    // A rejected action still frees the lock, and its error reaches the caller.
    try {
      return await acao()
    } finally {
      emCurso.current = false
      setOcupado(null)
    }
  }, [])
  return { ocupado, executar }
}
