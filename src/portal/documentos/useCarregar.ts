import { useEffect, useState } from 'react'
import { usePortal } from '../moldura/contexto'
import { falhaDoPortal } from '../moldura/falhaDoPortal'

export interface Carregado<T> {
  dado: T | null
  pronto: boolean
  erro: string
  recarregar: () => void
}

/** Um registro só, lido uma vez para cada chave, e de novo quando a rede volta. */
export function useCarregar<T>(carregar: () => Promise<T | null>, chave: string): Carregado<T> {
  const { rede } = usePortal()
  const [vez, setVez] = useState(0)
  const [estado, setEstado] = useState<Omit<Carregado<T>, 'recarregar'>>({ dado: null, pronto: false, erro: '' })
  // biome-ignore lint/correctness/useExhaustiveDependencies: quem carrega é outro a cada desenho; a chave é que o diz.
  useEffect(() => {
    let naTela = true
    setEstado(antes => ({ ...antes, erro: '' }))
    carregar()
      .then(dado => naTela && setEstado({ dado, pronto: true, erro: '' }))
      .catch(falha => {
        console.error('portal: o documento não abriu', falha)
        if (naTela) setEstado({ dado: null, pronto: true, erro: falhaDoPortal(falha, 'abrir este documento') })
      })
    return () => {
      naTela = false
    }
  }, [chave, vez, rede])
  return { ...estado, recarregar: () => setVez(vez + 1) }
}
