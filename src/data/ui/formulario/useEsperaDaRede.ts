import { useSyncExternalStore } from 'react'
import { ouvirRede, temRede } from '../../../../nuvem/cliente/aparelho'

/** Por que uma gravação não termina, quando é a rede que caiu; vazio no resto do tempo. */
export function useEsperaDaRede(salvando: boolean): string {
  const comRede = useSyncExternalStore(ouvirRede, temRede)
  return salvando && !comRede ? 'Sem internet: a gravação espera neste aparelho. Deixe esta página aberta.' : ''
}
