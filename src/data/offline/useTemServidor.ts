import { ouvirRede, temRede } from '@nuvem/cliente/aparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useSyncExternalStore } from 'react'

export function ouvirServidor(avisar: () => void): () => void {
  const paradas = [ouvirRede(avisar), nuvemAtual().aoMudarConexao(avisar)]
  return () => {
    for (const parar of paradas) parar()
  }
}

// O navegador sabe na hora que a rede caiu; só o canal sabe que o servidor não responde.
export const temServidor = (): boolean => temRede() && nuvemAtual().temServidor

/** Se o servidor responde. Sem ele, a página mostra a cópia do aparelho, e as gravações esperam. */
export const useTemServidor = (): boolean => useSyncExternalStore(ouvirServidor, temServidor)

/** Se o servidor responde, mas falha há algum tempo ao ler o que está na tela: o que se vê é o último que ele disse. */
export const useLeiturasAtrasadas = (): boolean =>
  useSyncExternalStore(ouvirServidor, () => temServidor() && nuvemAtual().temLeiturasAtrasadas)
