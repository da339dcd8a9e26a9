/*
 * Keeps an inspection's photos in component state, as a map from the path each will have to its
 * data URL. Nothing here stores them elsewhere, so they go when the component unmounts.
 */
import { useState } from 'react'
import { fotoParaAFila, momentoNoNome } from '@/data/fotos/lerFoto'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'

interface DeQuem {
  orgId: string
  uid: string
  vistoriaId: string
}

/** As fotos desta vistoria ficam na memória até ela ser registrada. */
export function useFotosDaVistoria({ orgId, uid, vistoriaId }: DeQuem) {
  const [fotos, setFotos] = useState<ReadonlyMap<string, string>>(new Map())
  return {
    fotos,
    /** Devolve o caminho que a foto vai ter. */
    async tirar(nome: string, arquivo: File): Promise<{ caminho: string; dataUrl: string }> {
      if (!uid) throw new Error('Entre com o seu login para tirar foto.')
      const dataUrl = await fotoParaAFila(arquivo)
      const caminho = caminhoDaFotoDaVistoria(orgId, uid, vistoriaId, `${nome}_${momentoNoNome()}`)
      // Copying the latest map gives React a new reference to render, and keeps photos added while
      // this one was being read.
      setFotos(antes => new Map(antes).set(caminho, dataUrl))
      return { caminho, dataUrl }
    },
    largar: (caminho: string) =>
      setFotos(antes => {
        const ficam = new Map(antes)
        ficam.delete(caminho)
        return ficam
      }),
    largarTodas: () => setFotos(new Map()),
  }
}
