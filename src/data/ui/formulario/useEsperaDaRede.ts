import { useTemServidor } from '../../offline/useTemServidor'

/** Por que uma gravação não termina, quando é a rede que caiu; vazio no resto do tempo. */
export function useEsperaDaRede(salvando: boolean): string {
  const temServidor = useTemServidor()
  return salvando && !temServidor ? 'Sem internet: a gravação espera neste aparelho. Deixe esta página aberta.' : ''
}
