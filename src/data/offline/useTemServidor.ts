import { ouvirRede, temRede } from '@nuvem/cliente/aparelho'
import { nuvemAtual } from '@nuvem/cliente/nuvem'
import { useSyncExternalStore } from 'react'

function ouvir(avisar: () => void): () => void {
  const paradas = [ouvirRede(avisar), nuvemAtual().aoMudarConexao(avisar)]
  return () => {
    for (const parar of paradas) parar()
  }
}

// O navegador sabe na hora que a rede caiu; só o canal sabe que o servidor não responde.
const temServidor = () => temRede() && nuvemAtual().temServidor

/** Se o servidor responde. Sem ele, a página mostra a cópia do aparelho, e as gravações esperam. */
export const useTemServidor = (): boolean => useSyncExternalStore(ouvir, temServidor)
