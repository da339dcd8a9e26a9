import { useState } from 'react'
import type { FotoParaGuardar } from '@/data/fotos/filaDeFotos'
import { fotoParaAFila } from '@/data/fotos/lerFoto'
import { useAuth } from '@/sessao/contexto'
import { caminhoDaFotoDaEscolta } from './fotosDaEscolta'

/** As fotos tiradas nesta tela ficam na memória até se registrar o que as cita. */
export function useFotosDaEscolta(escoltaId: string) {
  const { orgId, uid } = useAuth()
  const [fotos, setFotos] = useState<ReadonlyMap<string, string>>(new Map())
  return {
    /** A imagem de uma foto tirada agora, pelo caminho que ela vai ter. */
    imagem: (caminho: string): string | undefined => fotos.get(caminho),
    /** Devolve o caminho. */
    async tirar(nome: string, arquivo: File): Promise<string> {
      const dataUrl = await fotoParaAFila(arquivo)
      const caminho = caminhoDaFotoDaEscolta({ orgId: orgId ?? '', uid: uid ?? '', escoltaId }, nome)
      setFotos(antes => new Map(antes).set(caminho, dataUrl))
      return caminho
    },
    /** Das que o registro cita, as que ainda não saíram daqui. */
    paraAFila: (caminhos: readonly string[]): FotoParaGuardar[] =>
      caminhos.flatMap(caminho => {
        const dataUrl = fotos.get(caminho)
        return dataUrl ? { caminho, dataUrl } : []
      }),
  }
}
