import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useSyncExternalStore } from 'react'
import { ouvirEspera } from '../../offline/porEnviar'
import { usePerderiaAoFechar } from '../../offline/usePerderiaAoFechar'
import { useTemServidor } from '../../offline/useTemServidor'

const esperaGuardado = () => nuvemAtual().esperaGuardado

/** Por que uma gravação não termina, quando é a rede que caiu; vazio no resto do tempo, e enquanto ainda se poderia perder. */
export function useEsperaDaRede(salvando: boolean): string {
  const temServidor = useTemServidor()
  const guardada = useSyncExternalStore(ouvirEspera, esperaGuardado)
  const soNestaPagina = usePerderiaAoFechar()
  if (!salvando || temServidor || !guardada) return ''
  return soNestaPagina
    ? 'Sem internet: a gravação só existe nesta página. Não a feche até o sinal voltar.'
    : 'Sem internet: a gravação espera neste aparelho. Deixe esta página aberta.'
}
