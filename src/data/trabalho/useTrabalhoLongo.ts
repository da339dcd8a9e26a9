import { useCallback, useEffect, useRef, useState } from 'react'
import type { Acompanhamento, Andamento } from './emFatias'
import { segurarAPagina } from './trabalhoEmAndamento'

/** Um trabalho de cada vez: começar outro, ou sair da tela, para o que corria. `andamento` é nulo enquanto não há nenhum. */
export function useTrabalhoLongo() {
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  const atual = useRef<AbortController>(null)
  const parar = useCallback(() => atual.current?.abort(), [])
  useEffect(() => parar, [parar])

  /** Devolve nulo quando o trabalho foi parado. */
  const rodar = useCallback(async <R>(trabalho: (acompanhamento: Required<Acompanhamento>) => Promise<R>) => {
    atual.current?.abort()
    const controle = new AbortController()
    atual.current = controle
    const mostrar = (novo: Andamento | null) => {
      if (atual.current === controle) setAndamento(novo)
    }
    const soltar = segurarAPagina()
    mostrar({ feitos: 0, total: 0 })
    try {
      const resultado = await trabalho({ sinal: controle.signal, aoAvancar: mostrar })
      return atual.current === controle ? resultado : null
    } catch (erro) {
      if (controle.signal.aborted && erro === controle.signal.reason) return null
      throw erro
    } finally {
      soltar()
      mostrar(null)
    }
  }, [])

  return { andamento, rodar, parar }
}
