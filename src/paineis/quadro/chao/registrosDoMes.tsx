import { createContext, type ReactNode, useCallback, useContext, useEffect, useMemo, useState } from 'react'
import { ultimoDiaDoMes } from '@/data/calendario/dias'
import { type RespostaDoPonto, useRegistrosDoPonto } from '@/ponto/frequencia/useRegistrosDoPonto'
import { usePainel } from './usePainel'

interface MesDoPainel {
  resposta: RespostaDoPonto
  /** De cada cartão que precisa dele; devolve como deixar de precisar. */
  pedir: () => () => void
}

export const ContextoDoMes = createContext<MesDoPainel | null>(null)

/** O ponto do mês corrente, lido enquanto houver um cartão que o mostre, e uma vez para todos eles. */
export function RegistrosDoMes({ children }: { children: ReactNode }) {
  const mes = usePainel().hoje.slice(0, 7)
  const [cartoes, setCartoes] = useState(0)
  const resposta = useRegistrosDoPonto(cartoes ? { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) } : null)
  const pedir = useCallback(() => {
    setCartoes(quantos => quantos + 1)
    return () => setCartoes(quantos => quantos - 1)
  }, [])
  return <ContextoDoMes value={useMemo(() => ({ resposta, pedir }), [resposta, pedir])}>{children}</ContextoDoMes>
}

export function useRegistrosDoMes(): RespostaDoPonto {
  const contexto = useContext(ContextoDoMes)
  if (!contexto) throw new Error('Cartão do mês fora do ChaoDoPainelProvider')
  const { resposta, pedir } = contexto
  useEffect(() => pedir(), [pedir])
  return resposta
}
