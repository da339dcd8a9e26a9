import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useSyncExternalStore } from 'react'
import { ouvirEspera } from '../../offline/porEnviar'
import { useTemServidor } from '../../offline/useTemServidor'

const esperaGuardado = () => nuvemAtual().esperaGuardado

/** Por que uma gravação não termina, quando é a rede que caiu; vazio no resto do tempo, e enquanto ainda se poderia perder. */
export function useEsperaDaRede(salvando: boolean): string {
  const temServidor = useTemServidor()
  const guardada = useSyncExternalStore(ouvirEspera, esperaGuardado)
  return salvando && !temServidor && guardada
    ? 'Sem internet: a gravação espera neste aparelho. Deixe esta página aberta.'
    : ''
}
