import { useEffect, useEffectEvent } from 'react'
import { useAuth } from '@/sessao/contexto'
import { contarAntesDeSair } from './porEnviar'
import { useTemServidor } from './useTemServidor'

/**
 * Manda o que espera neste aparelho ao abrir o sistema, ao voltar a ele e quando o servidor torna a responder; com
 * `repetirMs`, também de tempos em tempos, para o que falhou com o servidor à vista. `quantos` ainda esperam: quem sai da
 * conta fica sabendo.
 */
export function useEnvioDaFila(enviar: () => void, quantos: () => Promise<number>, repetirMs?: number): void {
  const temServidor = useTemServidor()
  const { orgId } = useAuth()
  const enviarAVista = useEffectEvent(() => {
    if (document.visibilityState === 'visible') enviar()
  })
  useEffect(() => contarAntesDeSair(quantos), [quantos])
  useEffect(() => {
    if (!temServidor || !orgId) return
    const tentar = () => enviarAVista()
    tentar()
    const relogio = repetirMs && setInterval(tentar, repetirMs)
    document.addEventListener('visibilitychange', tentar)
    return () => {
      if (relogio) clearInterval(relogio)
      document.removeEventListener('visibilitychange', tentar)
    }
  }, [temServidor, orgId, repetirMs])
}
